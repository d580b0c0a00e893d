import { Context } from '../../kernel/busy/context.ts';
import { contextAttribute } from '../../kernel/busy/scopeName.ts';
import { Deferred } from '../../kernel/deferred.ts';
import { isTypingIn } from '../../kernel/dom/isFormFieldTarget.ts';
import { disableAllFocusableElements, enableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';
import { holdFocusedControl, whenControlsDrawn } from '../../kernel/dom/redrawnControl.ts';
import { typeByKey } from '../../kernel/dom/typeByKey.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { GridAxis, GridPlace } from '../../providers/gridContract.ts';
import { gridClass } from '../classes.ts';
import {
  enterFirstField,
  readUnfinishedInput,
  restoreUnfinishedInput,
  type UnfinishedInput,
} from './editing/fields.ts';
import type { GridHost } from './host.ts';
import type { KeyContext } from './keys/gridKeys.ts';
import type { EditingPart } from './parts.ts';
import type { GridCell } from './types.ts';
import './editing/editing.css';

interface EndOptions {
  readonly isCancelled?: boolean;
  /** True if the user didn't end the edit and may continue typing. */
  readonly isInterrupted?: boolean;
  readonly event?: Event;
  /** Called immediately after the edit has ended, before the resulting changes of the data move any rows. */
  readonly onEnd?: () => void;
}

interface BeginOptions {
  readonly event?: Event | undefined;
  /** True if the typed text replaces the content. */
  readonly isOverwriting?: boolean;
}

interface LeftCell {
  readonly cell: GridCell;
  readonly rowName: string | undefined;
}

/** Lets the user edit a cell, or use the controls in it. */
export class GridEditing implements EditingPart {
  /**
   * Position of the edited cell. -1 while its row or column isn't in the data, for example because it's on another
   * page.
   */
  #cell: { row: number; column: number } | undefined;
  #ended = new Deferred<void>();
  #isOverwriting = false;
  /** Defined while the field is being opened. Resolves to whether it could be opened. */
  #opening: Promise<boolean> | undefined;
  #elementWithControls: HTMLElement | undefined;
  /** The cell whose control had the focus before the cell was removed or redrawn. */
  #heldControl:
    | {
        readonly keys: GridPlace<unknown>;
        readonly isEntered: boolean;
        readonly returnToControl: ReturnType<typeof holdFocusedControl>;
      }
    | undefined;
  /** Cell whose edit was interrupted, with the unfinished input. Typing continues there. */
  #interrupted:
    | { readonly keys: GridPlace<unknown>; readonly unfinishedInput: UnfinishedInput | undefined }
    | undefined;

  /** Keys of the edited cell while its row or column moves. The source reports a move as a removal and an insertion. */
  #movingKeys: GridPlace<unknown> | undefined;

  /** Whether the row in which the user was typing was deleted, and the user hasn't moved on since. */
  #isRowDeleted = false;

  /** The cell that was active until its row left the page, and the name of that row. */
  #leftCell: LeftCell | undefined;

  constructor(private readonly host: GridHost) {}

  get cell(): GridPlace<number> | undefined {
    return this.#cell;
  }

  get keys(): GridPlace<unknown> | undefined {
    return this.#findCell()?.keys;
  }

  get leftCell(): LeftCell | undefined {
    return this.#leftCell;
  }

  get isAway(): boolean {
    return this.#cell !== undefined && this.#cell.row < 0;
  }

  get mode(): KeyContext['currentMode'] {
    if (this.#cell) return this.#isOverwriting ? 'dataEntry' : 'edit';
    return this.#elementWithControls?.contains(document.activeElement) ? 'actionable' : 'navigation';
  }

  /** Whether an edit was interrupted and the user can still continue it. */
  get isInterrupted(): boolean {
    return this.#interrupted !== undefined && this.#cell === undefined;
  }

  get canEdit(): boolean {
    return this.host.read('editMode') !== 'none';
  }

  get isEditable(): boolean {
    return this.host.read('editMode') === 'cellEdit';
  }

  connect(): void {
    this.applyEditMode();
  }

  reset(): void {
    this.#setCell(undefined);
    this.#elementWithControls = undefined;
    this.#heldControl = undefined;
  }

  shift(axis: GridAxis, at: number, by: number, key?: unknown): void {
    const cell = this.#cell;
    if (cell && this.#movingKeys && by > 0 && key !== undefined && equals(key, this.#movingKeys[axis])) {
      this.#movingKeys = undefined;
      cell[axis] = at;
    } else if (cell && cell[axis] >= at) cell[axis] += by;
  }

  applyEditMode(): void {
    const { classList } = this.host.root;
    classList.toggle('kx-datagrid-editable', this.isEditable);
    classList.toggle('kx-datagrid-read-only', this.host.read('editMode') === 'cellNavigation');
  }

  /** Switches between navigating and editing. */
  setEditable(isEditable: boolean, event?: Event): void {
    if (!this.canEdit || isEditable === this.isEditable) return;
    this.host.write({ editMode: isEditable ? 'cellEdit' : 'cellNavigation' }, { event, writesBack: true });
    this.applyEditMode();
    this.reportMode();
  }

  reportMode(): void {
    if (!this.canEdit) return;
    this.host.parts.texts.announce(this.isEditable ? 'accessibleEditableMode' : 'accessibleNavigationMode');
  }

  async begin(event?: Event, { isOverwriting = false }: BeginOptions = {}): Promise<boolean> {
    const { host } = this;
    let { current } = host.parts.active;
    if (current?.type !== 'cell' || !this.isEditable || this.#cell) return false;
    const drawn = host.cells.at(current.row, current.column);
    // The user would continue from the old content, and overwrite the new one.
    const isOutdated = !isOverwriting && drawn?.isOutdated === true;
    // While new data is arriving, another row may have taken the place of the one in which the user was typing.
    const belongsElsewhere = ({ keys }: GridCell) =>
      isOverwriting && this.#interrupted !== undefined && !equals(this.#interrupted.keys, keys);
    if (!drawn || isOutdated || belongsElsewhere(drawn)) {
      if (isOverwriting) event?.preventDefault();
      const keys = keysOf(host);
      const before = current;
      await (isOutdated ? host.parts.changes.whenCurrent(drawn) : host.parts.viewport.reveal(current));
      ({ current } = host.parts.active);
      // The user may have moved to another cell in the meantime, or the cell itself may have moved.
      const isSame = equals(current, before) || (keys !== undefined && equals(keys, keysOf(host)));
      if (this.#cell || !isSame || current?.type !== 'cell') return false;
    }
    const cell = host.cells.at(current.row, current.column);
    if (cell && belongsElsewhere(cell)) {
      this.#interrupted = undefined;
      this.setEditable(false);
      return false;
    }
    if (!cell || !this.#mayBegin(cell, event, isOverwriting)) return false;
    this.leaveControls({ keepsFocus: true });
    this.#setCell(cell);
    // The focus returns to the edited cell, not to the other end of the selected range.
    host.parts.selection.frontier = undefined;
    const interrupted = isOverwriting && equals(this.#interrupted?.keys, cell.keys) ? this.#interrupted : undefined;
    this.#isOverwriting = isOverwriting && !interrupted;
    this.#interrupted = undefined;
    const opening = this.#open(cell, event, { isOverwriting });
    if (opening !== true && !(await opening)) return false;
    // The data may not contain the unfinished input yet.
    if (interrupted?.unfinishedInput) restoreUnfinishedInput(cell.element, interrupted.unfinishedInput);
    if (isOverwriting && event instanceof KeyboardEvent && event.defaultPrevented) typeByKey(event);
    void host.parts.viewport.reveal(current);
    return true;
  }

  /** Draws the field of a cell, and moves the focus there. Returns or resolves to false if there is none. */
  #open(cell: GridCell, event: Event | undefined, { isOverwriting }: BeginOptions): true | Promise<boolean> {
    const { blocks } = this.host.parts;
    // Gives the cell its own busy context, to wait only for its field and not for anything else on the page.
    cell.element.toggleAttribute(contextAttribute, true);
    blocks.redraw(cell);
    cell.element.classList.add(gridClass.editing, gridClass.active);
    // Immediately if possible, since the browser also types the key that started the edit into the field.
    if (enterFirstField(cell.element, { isOverwriting: this.#isOverwriting })) return true;
    if (isOverwriting) event?.preventDefault();
    this.#opening = this.#enterLater(cell).finally(() => {
      this.#opening = undefined;
    });
    return this.#opening;
  }

  isOpening({ keys }: GridCell): boolean {
    return this.#opening !== undefined && equals(this.#movingKeys, keys);
  }

  holdLeftCell(cell: GridCell | undefined, rowName?: string): void {
    if (!this.#cell) this.#leftCell = cell && { cell, rowName };
  }

  /**
   * Opens the cell that was active until its row left the page, because the user can't have noticed that yet. Returns
   * undefined if there is none.
   */
  beginInLeftCell(event: Event, { isOverwriting = false }: BeginOptions = {}): Promise<boolean> | undefined {
    const leftCell = this.#leftCell;
    this.#leftCell = undefined;
    if (!leftCell || !this.isEditable || this.#cell) return undefined;
    const { blocks } = this.host.parts;
    const cell = { ...leftCell.cell, row: -1, element: document.createElement('div') };
    if (!this.#mayBegin(cell, event, true)) return undefined;
    this.#setCell(cell);
    // The field returns to its row if that returns to the page.
    this.#movingKeys = cell.keys;
    this.#isOverwriting = isOverwriting;
    this.#interrupted = undefined;
    blocks.showLeftCell(cell);
    if (leftCell.rowName) blocks.labelTypedCell(leftCell.rowName);
    return this.#typeInto(this.#open(cell, event, { isOverwriting }), isOverwriting ? event : undefined);
  }

  /** Types the key that has opened a field, unless the key only had to open it. */
  async #typeInto(opening: true | Promise<boolean>, event: Event | undefined): Promise<boolean> {
    if (opening !== true && !(await opening)) return false;
    if (event instanceof KeyboardEvent && event.defaultPrevented) typeByKey(event);
    return true;
  }

  #mayBegin(cell: GridCell, event: Event | undefined, isOverwriting: boolean): boolean {
    const cellContext = this.host.parts.blocks.contextOf(cell);
    if (this.host.emit('beforeEdit', event, { cell: cell.element, cellContext })) return true;
    if (!isOverwriting) this.enterControls();
    return false;
  }

  async end({ isCancelled = false, isInterrupted = false, event, onEnd }: EndOptions = {}): Promise<boolean> {
    const { host } = this;
    // Text that was typed before the field was open belongs in it.
    if (this.#opening) await this.#opening;
    const place = this.#cell;
    const cell = this.#findCell();
    if (!place || !cell) {
      if (!isInterrupted) this.#interrupted = undefined;
      this.#setCell(undefined);
      onEnd?.();
      return true;
    }
    const { isAway } = this;
    const unfinishedInput = readUnfinishedInput(cell.element);
    // Fields commit their value when they lose the focus. The application reads it from them.
    if (!isCancelled && cell.element.contains(document.activeElement)) cell.element.focus({ preventScroll: true });
    const cellContext = host.parts.blocks.contextOf(cell);
    if (!host.emit('beforeEditEnd', event, { cell: cell.element, cellContext, cancelEdit: isCancelled })) {
      enterFirstField(cell.element);
      void host.parts.viewport.reveal(place);
      return false;
    }
    const leftCell = isAway ? { cell, rowName: cell.element.dataset.rowName } : undefined;
    this.#closeField(cell);
    // Keys that follow immediately are meant for the edited row, not for the one that has taken its place.
    if (leftCell) {
      host.parts.active.expectNoKeys();
      this.#leftCell = leftCell;
    }
    this.#interrupted = isInterrupted ? { keys: cell.keys, unfinishedInput } : undefined;
    onEnd?.();
    host.parts.changes.resume();
    return true;
  }

  async whenEnded(): Promise<void> {
    if (this.#cell) await this.#ended.promise;
  }

  handleLostCell(axis: GridAxis, isMoved: boolean): void {
    if (this.#movingKeys) return;
    const cell = this.#findCell();
    // The field moves together with its row.
    if (this.#cell && isMoved && cell && (this.#opening || isTypingIn(cell.element))) {
      this.#movingKeys = cell.keys;
      this.#cell[axis] = -1;
      return;
    }
    this.abandon({ isDeleted: !isMoved });
  }

  abandon({ isDeleted }: { readonly isDeleted: boolean }): void {
    // If the user continues typing, the text must not go into the row that takes the place of the deleted one.
    if (isDeleted) this.setEditable(false);
    this.#isRowDeleted = isDeleted;
    // The application may save by position, which now belongs to another row.
    void this.end({ isCancelled: isDeleted, isInterrupted: !isDeleted });
    this.#setCell(undefined);
  }

  /** Called when the user moves on to something else. */
  forgetInterrupted(): void {
    this.#interrupted = undefined;
    this.#leftCell = undefined;
    this.#isRowDeleted = false;
  }

  /**
   * Called when the user goes to another column right after an edit whose row has left the page. `neighbor` is the cell
   * in that column of the row in its place.
   */
  continueInLeftRow({ cell, rowName }: LeftCell, neighbor: GridCell): void {
    const { column } = neighbor;
    const keys = { row: cell.keys.row, column: neighbor.keys.column };
    this.#leftCell = { cell: { ...cell, column, keys, data: undefined, metadata: { keys } }, rowName };
  }

  /**
   * Enter ends an edit and goes to the next row. If the edited row was deleted a moment ago, the next one has already
   * taken its place. Returns false otherwise.
   */
  goToNextRow(event: Event): boolean {
    const { active } = this.host.parts;
    if (!this.#isRowDeleted || !active.isUnexpected) return false;
    this.#isRowDeleted = false;
    active.expectKeys();
    this.setEditable(true, event);
    return true;
  }

  enterControls(): boolean {
    const { element } = this.host.parts.active;
    if (!element) {
      void this.#enterControlsOnceDrawn();
      return false;
    }
    const enter = () => {
      if (!enterFirstField(element)) return false;
      this.#elementWithControls = element;
      return true;
    };
    if (enter()) return true;
    void whenControlsDrawn(element).then((isStillActive) => isStillActive && enter());
    return false;
  }

  /** Scrolls to the active cell first. It isn't drawn if its row has moved far out of view. */
  async #enterControlsOnceDrawn(): Promise<void> {
    const { host } = this;
    const { active, viewport } = host.parts;
    const keys = keysOf(host);
    if (active.current?.type !== 'cell') return;
    await viewport.reveal(active.current);
    const isStillActive = equals(keys, keysOf(host)) && host.root.contains(document.activeElement);
    if (isStillActive && active.element) this.enterControls();
  }

  leaveControls({ keepsFocus = false } = {}): void {
    const element = this.#elementWithControls;
    this.#elementWithControls = undefined;
    if (!element) return;
    disableAllFocusableElements(element);
    if (!keepsFocus) this.host.parts.active.focus();
  }

  holdControl({ element, keys }: GridCell): void {
    if (this.#cell || !element.contains(document.activeElement)) return;
    const isEntered = this.mode === 'actionable';
    this.#heldControl = { keys, isEntered, returnToControl: holdFocusedControl(element) };
  }

  returnToControl(element: HTMLElement): void {
    const held = this.#heldControl;
    const isStillCurrent = held && equals(held.keys, keysOf(this.host));
    // While rows move, another cell can take the place of the user's cell.
    if (isStillCurrent && !equals(held.keys, this.host.cells.containing(element)?.keys)) return;
    this.#heldControl = undefined;
    if (!isStillCurrent || document.activeElement !== element) return;
    if (held.isEntered) this.#elementWithControls = element;
    held.returnToControl(element, (control) => {
      if (held.isEntered) enableAllFocusableElements(element);
      control.focus({ preventScroll: true });
    });
  }

  /** Called when something in the grid gets the focus. */
  handleFocus(target: Node): void {
    if (this.#elementWithControls?.contains(target) === false) this.leaveControls({ keepsFocus: true });
  }

  /** Enters the field after the application's custom elements have created it. */
  async #enterLater(cell: GridCell): Promise<boolean> {
    const place = this.#cell;
    await Context.getContext(cell.element)
      .getBusyContext()
      .whenReady()
      .catch(() => false);
    if (this.#cell !== place) return false;
    const { activeElement } = document;
    const isElsewhere = activeElement !== document.body && !this.host.root.contains(activeElement);
    if (!isElsewhere && enterFirstField(cell.element, { isOverwriting: this.#isOverwriting })) return true;
    this.#closeField(cell);
    this.host.parts.changes.resume();
    return false;
  }

  /** Returns the edited cell. After its row has moved, it isn't drawn until its data arrive. */
  #findCell(): GridCell | undefined {
    const place = this.#cell;
    const { cells, parts } = this.host;
    const { removedTypedCell: removed } = parts.blocks;
    return place && (cells.at(place.row, place.column) ?? (removed && Object.assign(removed, place)));
  }

  #setCell(cell: GridPlace<number> | undefined): void {
    this.#movingKeys = undefined;
    this.#cell = cell && { row: cell.row, column: cell.column };
    this.#ended.resolve();
    this.#ended = new Deferred();
    // Hides the handles of the selection, which would cover the field.
    this.host.frame.databody.toggleAttribute('data-editing', cell !== undefined);
  }

  #closeField(cell: GridCell): void {
    const { host } = this;
    this.#setCell(undefined);
    const hadFocus = cell.element.contains(document.activeElement);
    cell.element.removeAttribute(contextAttribute);
    if (cell === host.parts.blocks.removedTypedCell) host.parts.blocks.dropTypedCell();
    else host.parts.blocks.redraw(cell);
    if (hadFocus) host.root.focus({ preventScroll: true });
    host.parts.active.reportMove();
  }
}

function keysOf({ read }: GridHost): unknown {
  const current = read('currentCell');
  return current?.type === 'cell' ? current.keys : undefined;
}
