/*
 * Draws a board of selectable items and logs what the user does with them. `Visit` is the logical
 * object behind each rectangle, and `BoardEvents` finds it through `associate` to handle hovering,
 * double clicks and dragging. `Keys` decides which keys select. `Board` owns the items and the
 * event manager, and passes selections and double clicks as text to `showText`, which `render`
 * connects to a paragraph.
 */
import * as toolkit from 'kxs/kxplx-toolkit';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import './events.css';

const REGIONS = ['North', 'East', 'South'];
const COLORS = ['var(--accent)', 'var(--done)', 'var(--wait)'];
/**
 * Colors repeat after the third item, in step with the regions, so items of the same region share
 * a color.
 */
const colorOf = (index: number) => COLORS[index % COLORS.length] ?? 'var(--accent)';
const [WIDTH, HEIGHT, GAP, PER_ROW] = [44, 52, 8, 6];

class Visit implements toolkit.Peer {
  readonly node: toolkit.Rect;
  readonly #board: Board;
  readonly #index: number;
  readonly #ring: toolkit.KeyboardFocusEffect;
  /**
   * Records whether the ring is shown, so that the toolkit can ask for it.
   */
  #hasKeyboard = false;

  constructor(board: Board, index: number) {
    this.#board = board;
    this.#index = index;
    // The position depends on `#index`, so that field is set first.
    const { x, y, w, h } = this.getKeyboardBoundingBox();
    this.node = new toolkit.Rect(board.getCtx(), x, y, w, h);
    this.node.setSolidFill(colorOf(index));
    this.node.setFeedbackClassName('kx-plx-selectable');
    this.node.setSelectable(true);
    this.node.setAriaRole('img');
    this.node.setAriaProperty('label', this.getAriaLabel());
    // Leaves 3 pixels on each side, so the ring doesn't cover the edge of the item.
    const bounds = new toolkit.Rectangle(x - 3, y - 3, w + 6, h + 6);
    this.#ring = new toolkit.KeyboardFocusEffect(board.getCtx(), board, bounds, { isOnTop: true });
  }

  /**
   * These arrow functions are fields, which exist before the constructor body runs. That's why the
   * constructor can already call `getAriaLabel`.
   */
  getId = () => `Visit ${this.#index + 1}`;
  getCategories = () => [REGIONS[this.#index % REGIONS.length] ?? ''];
  getDisplayables = () => [this.node];
  getTargetElem = () => this.node.getElem();
  /**
   * The categories are an array with a single entry, so putting it in the text gives just the name
   * of the region.
   */
  getDatatip = () => `<b>${this.getId()}</b>\n${this.getCategories()}`;
  getDatatipColor = () => colorOf(this.#index);
  getAriaLabel = () => `${this.getId()}, ${this.getCategories()}`;
  isSelectable = () => true;
  isSelected = () => this.node.isSelected();
  /**
   * Only the first item reacts to double clicks.
   */
  isDoubleClickable = () => this.#index === 0;
  isShowingKeyboardFocusEffect = () => this.#hasKeyboard;

  getKeyboardBoundingBox(): toolkit.Rectangle {
    // Fills rows from the left. Index 8 is in column 2 of row 1, so its corner is at x = 8 + 2 ×
    // 52 = 112 and y = 8 + 60 = 68.
    const [column, row] = [this.#index % PER_ROW, Math.floor(this.#index / PER_ROW)];
    return new toolkit.Rectangle(GAP + column * (WIDTH + GAP), GAP + row * (HEIGHT + GAP), WIDTH, HEIGHT);
  }

  getNextNavigable(event: toolkit.BaseEvent): toolkit.Peer | undefined {
    // Keeps the focus on this item unless a key was pressed.
    if (!(event instanceof toolkit.KeyboardEvent)) return this;
    return toolkit.KeyboardHandler.getNextNavigable<Visit>(this, event, this.#board.visits);
  }

  setSelected(isSelected: boolean): void {
    this.node.setSelected(isSelected);
  }

  showHoverEffect(): void {
    this.node.showHoverEffect();
  }

  hideHoverEffect(): void {
    this.node.hideHoverEffect();
  }

  showKeyboardFocusEffect(): void {
    this.#hasKeyboard = true;
    this.#ring.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#hasKeyboard = false;
    this.#ring.hide();
  }
}

/**
 * Splits moving from selecting. Arrow keys alone select the item that they reach; with Ctrl they
 * only move the focus, and Ctrl+Space then adds an item to the selection.
 */
class Keys extends toolkit.KeyboardHandler {
  override isSelectionEvent(event: toolkit.KeyboardEvent): boolean {
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent({ keyCode, ctrlKey }: toolkit.KeyboardEvent): boolean {
    return keyCode === toolkit.KeyboardEvent.SPACE && ctrlKey;
  }
}

class BoardEvents extends toolkit.EventManager<Board> {
  protected override OnDblClickInternal(): void {
    this.getComponent()?.showText('Double click');
  }

  override ProcessRolloverEvent(_event: toolkit.BaseEvent, peer: toolkit.Peer, isOver: boolean): void {
    // When the pointer leaves, the list of categories is empty, so nothing stays highlighted.
    const event = toolkit.EventFactory.newCategoryHighlightEvent(isOver ? peer.getCategories?.() : [], isOver);
    this.RolloverHandler.processEvent(event, () => this.getComponent()?.visits ?? [], { firstDelay: 200 });
  }

  protected override isDndSupported(): boolean {
    return true;
  }

  override GetDragSourceType(): string | undefined {
    // Undefined while nothing is being dragged. The name has to match the key under `drag` in
    // `getOptions`.
    return this.DragSource?.getDragObject() && 'visits';
  }

  override GetDragDataContexts(): unknown {
    // Identifies the dragged item by its id, such as "Visit 3".
    return this.DragSource?.getDragObject()?.getId?.();
  }
}

class Board extends toolkit.Container {
  readonly visits: readonly Visit[];
  readonly showText: (text: string) => void;
  readonly #events: BoardEvents;

  constructor(context: toolkit.Context, showText: (text: string) => void) {
    super(context);
    this.showText = showText;
    const logSelection = (event: toolkit.ComponentEvent) => {
      // An empty selection joins to an empty string, so the fallback text appears.
      if (event.type === 'selection') showText(event.selection.join(', ') || 'Nothing is selected');
    };
    this.#events = new BoardEvents(context, logSelection, this);
    this.#events.addListeners(this);
    this.#events.setSelectionHandler(new toolkit.SelectionHandler('m'));
    this.#events.setKeyboardHandler(new Keys(this.#events));
    // Creates two full rows, 12 items. `visits` isn't assigned yet while the constructors run, so
    // they may use the board only as a container and for its context.
    this.visits = Array.from({ length: 2 * PER_ROW }, (_, at) => new Visit(this, at));
    for (const visit of this.visits) {
      this.addChild(visit.node);
      // Without this link, an event on the rectangle wouldn't lead to its `Visit`.
      this.#events.associate(visit.node, visit);
    }
    // Gives keyboard users a place to start.
    this.#events.setFocus(this.visits[0]);
  }

  getOptions(): toolkit.BaseOptions {
    return { dnd: { drag: { visits: { dataTypes: 'text/plain' } } } };
  }

  /**
   * Listeners are removed while the event manager still exists, and the container with its items
   * goes last.
   */
  override destroy(): void {
    this.#events.removeListeners(this);
    this.#events.destroy();
    super.destroy();
  }
}

export const piece: Piece = {
  title: 'Items that react to events',
  render(host) {
    // `tabIndex` lets the element take keyboard focus, and `draggable` allows the browser to start
    // a native drag.
    const drawing = make('div', { className: 'event-sample', tabIndex: 0, draggable: true });
    const log = make('p', { className: 'workbench-note event-log' });
    host.append(
      make('p', {
        className: 'workbench-note',
        textContent:
          'Hover, click, drag an item into the field, or use Tab and the arrow keys. Hold Ctrl to select several items.',
      }),
      drawing,
      log,
      labelledInput('Notes').field,
    );
    const context = new toolkit.Context(drawing);
    context.setAriaRole('application');
    context.setAriaLabel('Visits');
    const board = new Board(context, (text) => {
      log.textContent = text;
    });
    context.getStage().addChild(board);
    // Tells the context which component gets key events when the drawing has the focus.
    context.setKeyboardFocusArray([board]);
    return () => {
      // The board is destroyed before the context, because it still has to remove its listeners.
      board.destroy();
      context.destroy();
    };
  },
};
