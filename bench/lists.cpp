// Fills a list with 10,000 rows and scrolls through it, beside GTK's tree view. Both draw on the
// display that is there.
//
// pkg: gtk+-3.0
#include <benchmark/benchmark.h>
#include <gtk/gtk.h>

#include <string>

#include "gui/controls/list_box.h"
#include "gui/controls/tree_control.h"
#include "own_window.h"

namespace {

// Compares filling and scrolling a list of plain text rows in three widgets. Each wrapper class
// offers the same two calls, Fill and ScrollTo, which the benchmark templates at the end use
// without knowing the widget. Both calls end in Finish, so layout and painting are part of the
// time, not just the change to the data. ScrollTo needs a filled list, which is why Scroll calls
// Fill before its loop.
constexpr int kRows = 10'000;
constexpr int kWidth = 400;
constexpr int kHeight = 600;
/// No two steps show the same rows.
constexpr int GetTop(int64_t step) {
  // Gives rows 0 to 9899, so 100 rows are left from the top one on. Step 1 gives 37, and step 268
  // gives 9916 % 9900 = 16. As 37 and 9900 share no factor, a row comes again only after 9900
  // steps.
  return static_cast<int>(step * 37 % (kRows - 100));
}

class OwnList : OwnWindow {
 public:
  OwnList() : OwnWindow({kWidth, kHeight}) {
    window_->SetClientControl(&list_);
    Show();
  }
  void Fill() {
    // Without this, each turn would add another 10,000 rows to those of the turn before.
    list_.Clear();
    for (int i = 0; i < kRows; ++i)
      list_.AddItem(
          std::make_unique<YStringListBoxItem>(YString("Row ") + YString::FromInteger(i)));
    Finish();
  }
  void ScrollTo(int row) {
    list_.SetFirstVisibleItem(row);
    Finish();
  }

 private:
  // Initialised after the base class has made window_ and before the constructor's body uses the
  // list.
  YListBox& list_ = window_->AddChild<YListBox>("list");
};

class OwnTree : OwnWindow {
 public:
  OwnTree() : OwnWindow({kWidth, kHeight}) {
    window_->SetClientControl(&tree_);
    Show();
  }
  void Fill() {
    tree_.Clear();
    for (int i = 0; i < kRows; ++i) {
      tree_.GetRoot()->AddItem(std::make_unique<YTreeControlItem>(
          YContentDataRef::FromText(YString("Row ") + YString::FromInteger(i))));
    }
    // Called once after the last row, not for each one, and before Finish paints.
    tree_.Actualise();
    Finish();
  }
  void ScrollTo(int row) {
    // The item is dereferenced unchecked, so Fill must have run and the row must exist.
    tree_.SetTopItem(*tree_.GetItemAtIndex(row));
    Finish();
  }

 private:
  YTreeControl& tree_ = window_->AddChild<YTreeControl>("tree");
};

class GtkList {
 public:
  GtkList() {
    gtk_init(nullptr, nullptr);
    window_ = gtk_window_new(GTK_WINDOW_TOPLEVEL);
    gtk_window_set_default_size(GTK_WINDOW(window_), kWidth, kHeight);
    GtkWidget* const scroller = gtk_scrolled_window_new(nullptr, nullptr);
    store_ = gtk_tree_store_new(1, G_TYPE_STRING);
    view_ = GTK_TREE_VIEW(gtk_tree_view_new_with_model(GTK_TREE_MODEL(store_)));
    gtk_tree_view_insert_column_with_attributes(view_, -1, "Row", gtk_cell_renderer_text_new(),
                                                "text", 0, nullptr);
    // GTK allows the fixed height mode only if the columns have fixed sizing, so this must come
    // first. The mode spares GTK measuring every row.
    gtk_tree_view_column_set_sizing(gtk_tree_view_get_column(view_, 0), GTK_TREE_VIEW_COLUMN_FIXED);
    gtk_tree_view_set_fixed_height_mode(view_, true);
    gtk_container_add(GTK_CONTAINER(scroller), GTK_WIDGET(view_));
    gtk_container_add(GTK_CONTAINER(window_), scroller);
    // The view gets its real size only while events are handled. Until then its height is 1, so
    // the loop below runs the main loop until it is larger.
    gtk_widget_show_all(window_);
    while (gtk_widget_get_allocated_height(GTK_WIDGET(view_)) <= 1) gtk_main_iteration();
    Finish();
  }
  ~GtkList() {
    gtk_widget_destroy(window_);
    // The view had a reference of its own. This gives back the one from gtk_tree_store_new.
    g_object_unref(store_);
    cairo_destroy(canvas_);
    cairo_surface_destroy(surface_);
  }
  void Fill() {
    gtk_tree_store_clear(store_);
    for (int i = 0; i < kRows; ++i) {
      const std::string text = "Row " + std::to_string(i);
      // No parent and position -1 append at the top level. The last -1 ends the list of columns
      // and values.
      gtk_tree_store_insert_with_values(store_, nullptr, nullptr, -1, 0, text.c_str(), -1);
    }
    Finish();
  }
  void ScrollTo(int row) {
    GtkTreePath* const path = gtk_tree_path_new_from_indices(row, -1);
    // Alignment 0 puts the row at the top edge. Without alignment, GTK would scroll only as far as
    // needed to make the row visible.
    gtk_tree_view_scroll_to_cell(view_, path, nullptr, true, 0, 0);
    gtk_tree_path_free(path);
    Finish();
  }

 private:
  /// Its own frames wait for the screen, so it draws into a picture instead.
  void Finish() {
    while (gtk_events_pending()) gtk_main_iteration();
    // Drawing uses the sizes that are set, so an outstanding layout has to be done first.
    gtk_container_check_resize(GTK_CONTAINER(window_));
    gtk_widget_draw(window_, canvas_);
  }

  // Must stay above canvas_, since members are initialised in the order of their declaration and
  // the canvas is made from this surface.
  cairo_surface_t* surface_ = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kWidth, kHeight);
  cairo_t* canvas_ = cairo_create(surface_);
  GtkWidget* window_;
  GtkTreeStore* store_;
  GtkTreeView* view_;
};

template <class List>
void Fill(benchmark::State& state) {
  List list;
  for (auto _ : state) list.Fill();
}
BENCHMARK(Fill<OwnList>)->Unit(benchmark::kMillisecond);
BENCHMARK(Fill<OwnTree>)->Unit(benchmark::kMillisecond);
BENCHMARK(Fill<GtkList>)->Unit(benchmark::kMillisecond);

template <class List>
void Scroll(benchmark::State& state) {
  // Building the window and the first fill stay outside the timed loop.
  List list;
  list.Fill();
  int64_t step = 0;
  for (auto _ : state) list.ScrollTo(GetTop(++step));
}
BENCHMARK(Scroll<OwnList>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Scroll<OwnTree>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Scroll<GtkList>)->Unit(benchmark::kMicrosecond);

}  // namespace
