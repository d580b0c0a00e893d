import { Context } from '../../kernel/busy/context.ts';
import { disableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';
import type { GridAxis, GridPlace } from '../../providers/older/gridContract.ts';
import { gridClass } from '../classes.ts';
import { enterFirstField, typeInto } from './editing/fields.ts';
import type { GridHost } from './host.ts';
import type { KeyContext } from './keys/gridKeys.ts';
import type { EditingPart } from './parts.ts';
import type { GridCell } from './types.ts';
import './editing/editing.css';

interface BeginOptions {
  readonly event?: Event | undefined;
  /** What the user types takes the place of the content. */
  readonly isOverwriting?: boolean;
}

/** Lets the user write into a cell, or into the controls that stand in it. */
export class GridEditing implements EditingPart {
  #cell: { row: number; column: number } | undefined;
  #isOverwriting = false;
  /** What was typed before the field was there to take it. */
  #typed: string | undefined;
  #entered: HTMLElement | undefined;

  constructor(private readonly host: GridHost) {}

  get cell(): GridPlace<number> | undefined {
    return this.#cell;
  }

  get mode(): KeyContext['currentMode'] {
    if (this.#cell) return this.#isOverwriting ? 'dataEntry' : 'edit';
    return this.#entered?.contains(document.activeElement) ? 'actionable' : 'navigation';
  }

  get canEdit(): boolean {
    return this.host.read('editMode') !== 'none';
  }

  get isEditable(): boolean {
    return this.host.read('editMode') === 'cellEdit';
  }

  connect(): void {
    this.follow();
  }

  reset(): void {
    this.#cell = undefined;
    this.#typed = undefined;
    this.#entered = undefined;
  }

  shift(axis: GridAxis, at: number, by: number): void {
    const cell = this.#cell;
    if (cell && cell[axis] >= at) cell[axis] += by;
  }

  follow(): void {
    const { classList } = this.host.root;
    classList.toggle('kx-datagrid-editable', this.isEditable);
    classList.toggle('kx-datagrid-read-only', this.host.read('editMode') === 'cellNavigation');
  }

  /** Between looking at cells and writing into them. */
  setEditable(isEditable: boolean, event?: Event): void {
    if (!this.canEdit || isEditable === this.isEditable) return;
    this.host.write({ editMode: isEditable ? 'cellEdit' : 'cellNavigation' }, { event, isTold: true });
    this.follow();
    this.tellMode();
  }

  tellMode(): void {
    if (!this.canEdit) return;
    this.host.parts.texts.announce(this.isEditable ? 'accessibleEditableMode' : 'accessibleNavigationMode');
  }

  async begin(event?: Event, { isOverwriting = false }: BeginOptions = {}): Promise<boolean> {
    const { host } = this;
    const { current } = host.parts.active;
    if (current?.type !== 'cell' || !this.isEditable || this.#cell || this.#typed !== undefined) return false;
    if (!host.cells.at(current.row, current.column)) {
      this.#keepKey(isOverwriting ? event : undefined);
      await host.parts.viewport.reveal(current);
    }
    const cell = host.cells.at(current.row, current.column);
    if (!cell || !this.#mayBegin(cell, event, isOverwriting)) {
      this.#typed = undefined;
      return false;
    }
    this.leaveControls({ keepsFocus: true });
    this.#cell = { row: cell.row, column: cell.column };
    this.#isOverwriting = isOverwriting;
    host.parts.blocks.redraw(cell);
    cell.element.classList.add(gridClass.editing, gridClass.active);
    // At once where it can be: the key that began it goes on into the field.
    if (enterFirstField(cell.element, { isOverwriting })) {
      this.#bringTyped();
      void host.parts.viewport.reveal(current);
      return true;
    }
    if (this.#typed === undefined) this.#keepKey(isOverwriting ? event : undefined);
    if (await this.#enterLater(cell)) return true;
    this.#close(cell);
    return false;
  }

  #mayBegin(cell: GridCell, event: Event | undefined, isOverwriting: boolean): boolean {
    const cellContext = this.host.parts.blocks.contextOf(cell);
    if (this.host.tell('beforeEdit', event, { cell: cell.element, cellContext })) return true;
    if (!isOverwriting) this.enterControls();
    return false;
  }

  /** Keeps what the user types while the cell or its field is still on its way. Returns whether it is. */
  type(text: string): boolean {
    if (this.#typed === undefined) return false;
    if (text.length === 1) this.#typed += text;
    return true;
  }

  async end({ isCancelled = false, event }: { isCancelled?: boolean; event?: Event } = {}): Promise<boolean> {
    const { host } = this;
    const place = this.#cell;
    const cell = place && host.cells.at(place.row, place.column);
    if (!cell) {
      this.#cell = undefined;
      return true;
    }
    const cellContext = host.parts.blocks.contextOf(cell);
    if (!host.tell('beforeEditEnd', event, { cell: cell.element, cellContext, cancelEdit: isCancelled })) {
      enterFirstField(cell.element);
      void host.parts.viewport.reveal(place);
      return false;
    }
    this.#close(cell);
    host.parts.changes.resume();
    return true;
  }

  enterControls(): boolean {
    const { element } = this.host.parts.active;
    if (!element || !enterFirstField(element)) return false;
    this.#entered = element;
    return true;
  }

  leaveControls({ keepsFocus = false } = {}): void {
    const element = this.#entered;
    this.#entered = undefined;
    if (!element) return;
    disableAllFocusableElements(element);
    if (!keepsFocus) this.host.parts.active.focus();
  }

  /** Called when the focus has come to something in the grid. */
  followFocus(target: Node): void {
    if (this.#entered?.contains(target) === false) this.leaveControls({ keepsFocus: true });
  }

  /** Called when the field isn't there yet that a key would write into. */
  #keepKey(event: Event | undefined): void {
    this.#typed = '';
    if (!(event instanceof KeyboardEvent)) return;
    event.preventDefault();
    this.type(event.key);
  }

  #bringTyped(): void {
    const typed = this.#typed;
    this.#typed = undefined;
    if (typed) typeInto(document.activeElement, typed);
  }

  /** Elements of the page may take a moment to make their fields. */
  async #enterLater(cell: GridCell): Promise<boolean> {
    const place = this.#cell;
    await Context.getContext(cell.element)
      .getBusyContext()
      .whenReady()
      .catch(() => false);
    // The user may have left it again.
    if (this.#cell !== place) return true;
    if (!enterFirstField(cell.element, { isOverwriting: this.#isOverwriting })) return false;
    this.#bringTyped();
    return true;
  }

  #close(cell: GridCell): void {
    const { host } = this;
    this.#cell = undefined;
    this.#typed = undefined;
    const hadFocus = cell.element.contains(document.activeElement);
    host.parts.blocks.redraw(cell);
    if (hadFocus) host.root.focus({ preventScroll: true });
    host.parts.active.show();
  }
}
