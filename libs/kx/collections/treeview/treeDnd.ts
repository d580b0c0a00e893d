/*
 * Turns presses on tree rows into native drags and shows the place of a drop with a line between
 * rows or a mark on one row. A press remembers its row, `dragstart` turns that row or the
 * selection into the dragged rows, and these stay fixed until the drag ends. Drags over the tree
 * take a separate path, which works out a position, tells the application, and then shows or
 * clears the place.
 */
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { awaitDragEnd } from '../../widget/gestures/dragEnd.ts';
import { detectDragLeave } from '../../widget/gestures/dragLeave.ts';
import { PressedSource } from '../../widget/gestures/pressedSource.ts';
import { enableTouchDrags } from '../../widget/gestures/touchDragStart.ts';
import { callApplication } from '../dnd/callbacks.ts';
import type { DndOption } from '../dnd/dndOption.ts';
import { hasDataType, writeRows } from '../dnd/dragData.ts';
import { type DropPosition, findPlaceInNode } from '../dnd/dropPosition.ts';
import type { ListHost } from '../listview/listHost.ts';
import type { ListItem } from '../listview/listItems.ts';

/**
 * Lets users drag the rows of a tree elsewhere, and shows where a drop would land. The application handles the drop.
 */
export class TreeDnd {
  readonly #line = document.createElement('div');
  readonly #source: PressedSource;
  #pressed: ListItem | undefined;
  /**
   * Empty unless a drag of this tree's rows is starting or under way, which is how `#notify`
   * ignores other drags.
   */
  #dragged: readonly ListItem[] = [];
  /** Aborted when the tree stops waiting for the end of a drag. */
  #dragEndListener = new AbortController();
  /** Row that is marked because the drop would land inside it. */
  #marked: HTMLElement | undefined;

  constructor(
    private readonly host: ListHost,
    private readonly getOption: () => Omit<DndOption, 'reorder'> | null,
    /** Returns the selected rows that are shown. */
    private readonly getSelected: () => readonly ListItem[],
  ) {
    this.#source = new PressedSource(host.root);
  }

  listen(signal: AbortSignal): void {
    const { root } = this.host;
    this.#line.className = 'kx-treeview-drop-line';
    this.#line.hidden = true;
    root.prepend(this.#line);
    const press = ({ target, pointerType }: PointerEvent) => {
      // Touch drags are simulated. If the row were draggable, a long press would start a native drag instead of opening
      // the menu.
      if (pointerType === 'touch') this.#source.disarm();
      else this.#arm(target);
    };
    root.addEventListener('pointerdown', press, { signal });
    root.addEventListener('dragstart', (event) => this.#start(event), { signal });
    root.addEventListener('drag', (event) => this.#notify('drag', event), { signal });
    root.addEventListener('dragenter', (event) => this.#handleTarget('dragEnter', event), { signal });
    root.addEventListener('dragover', (event) => this.#handleTarget('dragOver', event), { signal });
    root.addEventListener('dragleave', (event) => this.#handleTarget('dragLeave', event), { signal });
    root.addEventListener('drop', (event) => this.#handleTarget('drop', event), { signal });
    // The `dragleave` listener above only informs the application, so the line and the mark are
    // cleared here.
    detectDragLeave(root, () => this.#clear(), signal);
    const touchOptions = {
      getStart: (target: Element) => (this.#canDrag && this.host.items.rowAt(target) ? ('rested' as const) : undefined),
      arm: (target: Element) => this.#arm(target),
    };
    enableTouchDrags(root, touchOptions, signal);
    // The signal removes the listeners on the root, but the wait for the drag end has its own
    // controller and the line is an element in the root.
    signal.addEventListener('abort', () => {
      this.#dragEndListener.abort();
      this.#line.remove();
    });
  }

  get #canDrag(): boolean {
    return Boolean(this.getOption()?.drag?.items);
  }

  /** Shows which rows can be dragged. */
  markDraggable(items: Iterable<ListItem>): void {
    const canDrag = this.#canDrag;
    for (const { element, content } of items) {
      for (const { classList } of [element, content]) classList.toggle('kx-draggable', canDrag);
    }
  }

  /**
   * A press in a form field, or while dragging is off, replaces the row of an earlier press with
   * undefined, so that `#start` can't use an outdated row.
   */
  #arm(target: EventTarget | null): void {
    this.#pressed = this.#canDrag && !isFormFieldTarget(target) ? this.host.items.rowAt(target) : undefined;
    this.#source.arm(this.#pressed?.content);
  }

  #start(event: DragEvent): void {
    const { dataTransfer } = event;
    const options = this.getOption()?.drag?.items;
    const origin = this.#source.findOrigin(event);
    // Returns without cancelling the event, so drags that didn't begin with an armed row are left
    // to the browser.
    if (!dataTransfer || !options || !this.#pressed || !origin) return;
    // The row can have been replaced or removed since the press. Without a current row there is
    // nothing to drag, so the drag is cancelled.
    const item = this.host.items.current(this.#pressed);
    if (!item) {
      event.preventDefault();
      return;
    }
    if (origin !== item.content) dataTransfer.setDragImage(item.content, 0, 0);
    const selected = this.getSelected();
    // Dragging a selected row takes the whole selection along. With a and b selected, dragging b
    // moves both, while dragging c moves only c. The comparison is by identity, so `getSelected`
    // has to return the same objects as the host's items.
    this.#dragged = selected.includes(item) ? selected : [item];
    writeRows(
      dataTransfer,
      options.dataTypes,
      this.#dragged.map(({ data }) => data),
    );
    // Needs `#dragged` to be set already, as `#notify` does nothing without rows. If the
    // application returns true, the drag is cancelled and the rows are forgotten.
    if (this.#notify('dragStart', event)) {
      event.preventDefault();
      this.#dragged = [];
      return;
    }
    // Stops waiting for the end of an earlier drag, whose late end would otherwise empty the rows
    // of this one.
    this.#dragEndListener.abort();
    this.#dragEndListener = new AbortController();
    awaitDragEnd(origin, (last) => this.#end(last), this.#dragEndListener.signal);
  }

  #notify(type: 'dragStart' | 'drag' | 'dragEnd', event: DragEvent): boolean {
    if (this.#dragged.length === 0) return false;
    const callback = this.getOption()?.drag?.items?.[type];
    const { items, isCustomElement } = this.host;
    // The rows may have been redrawn since the drag started.
    return callApplication(callback, event, { items: items.elementsOf(this.#dragged) }, isCustomElement) === true;
  }

  #end(event: DragEvent): void {
    this.#dragEndListener.abort();
    this.#source.disarm();
    this.#clear();
    // Must come before the rows are emptied, or the application would never hear of the end.
    this.#notify('dragEnd', event);
    this.#dragged = [];
  }

  #handleTarget(type: 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop', event: DragEvent): void {
    const { items, isCustomElement } = this.host;
    const options = this.getOption()?.drop?.items;
    const item = items.at(event.target);
    if (options && item) {
      const { top, height } = item.content.getBoundingClientRect();
      // The position depends on how far the pointer is below the top of the row's own line, not
      // counting its children: with `clientY` 130 and a top of 120, the offset is 10.
      const position = findPlaceInNode(event.clientY - top, height, item.element.ariaExpanded === 'true');
      callApplication(options[type], event, { item: item.element, position }, isCustomElement);
      // Accepts a drop wherever its place is shown, or browsers would open dropped files or links instead of the page.
      const isAccepted = hasDataType(event.dataTransfer, options.dataTypes) || (type === 'drop' && this.#isShown);
      if (isAccepted) event.preventDefault();
      if (type === 'dragEnter' || type === 'dragOver') {
        // Read after the callback, so an application can also accept a drop by cancelling the
        // event itself, whatever the data types are.
        if (event.defaultPrevented) this.#show(item, position);
        else this.#clear();
      }
    }
    // Has to follow the check of `#isShown` above, which would otherwise find nothing shown.
    if (type === 'drop') this.#clear();
  }

  get #isShown(): boolean {
    return this.#marked !== undefined || !this.#line.hidden;
  }

  #show(item: ListItem, position: DropPosition): void {
    this.#mark(position === 'inside' ? item.content : undefined);
    this.#line.hidden = position === 'inside';
    if (position === 'inside') return;
    const { root, items } = this.host;
    // A drop as the first child lands between the group and its first child, so the line takes the
    // child's indentation but the group's bottom edge.
    const below = position === 'first' ? items.at(item.children?.firstElementChild) : undefined;
    // The line begins at the text of the rows between which the drop would land.
    const text = (below ?? item).content.lastElementChild?.getBoundingClientRect();
    const [row, tree] = [item.content.getBoundingClientRect(), root.getBoundingClientRect()];
    const isRtl = getComputedStyle(root).direction === 'rtl';
    // Distance from the edge where reading starts. From left to right, a tree at 100 and text at
    // 148 give 48; from right to left, the right edges are compared instead.
    const inset = text ? (isRtl ? tree.right - text.right : text.left - tree.left) : 0;
    // Converts from viewport to scrolled content coordinates. A row bottom of 260, a tree top of
    // 200 and a `scrollTop` of 300 give 360.
    const top = (position === 'before' ? row.top : row.bottom) - tree.top + root.scrollTop;
    Object.assign(this.#line.style, { top: `${top}px`, insetInlineStart: `${inset}px` });
  }

  #clear(): void {
    this.#mark(undefined);
    this.#line.hidden = true;
  }

  /**
   * Removes the old mark first, so at most one row is marked, and marking the same row again keeps
   * its class.
   */
  #mark(content: HTMLElement | undefined): void {
    this.#marked?.classList.remove('kx-drop');
    this.#marked = content;
    content?.classList.add('kx-drop');
  }
}
