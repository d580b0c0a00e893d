import { Context } from '../../kernel/busy/context.ts';
import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
} from '../../kernel/dom/keyboardFocus.ts';
import type { GridPlace } from '../../providers/older/gridContract.ts';
import { gridClass } from '../classes.ts';
import type { GridHost } from './host.ts';
import type { EditingPart } from './parts.ts';

interface BeginOptions {
  readonly event?: Event | undefined;
  /** Whether what the user types takes the place of the content. */
  readonly isOverwriting?: boolean;
}

/** Lets the user write into a cell, or into the controls that stand in it. */
export class GridEditing implements EditingPart {
  #cell: GridPlace<number> | undefined;
  #entered: HTMLElement | undefined;

  constructor(private readonly host: GridHost) {}

  get cell(): GridPlace<number> | undefined {
    return this.#cell;
  }

  /** Whether the user is among the controls of a cell or header that is not edited. */
  get isInControls(): boolean {
    return this.#entered !== undefined;
  }

  get canEdit(): boolean {
    return this.host.read('editMode') !== 'none';
  }

  get isEditable(): boolean {
    return this.host.read('editMode') === 'cellEdit';
  }

  connect(): void {
    this.#showMode();
  }

  reset(): void {
    this.#cell = undefined;
    this.#entered = undefined;
  }

  /** Between looking at cells and writing into them. */
  setEditable(isEditable: boolean, event?: Event): void {
    if (!this.canEdit) return;
    this.host.write({ editMode: isEditable ? 'cellEdit' : 'cellNavigation' }, { event, isTold: true });
    this.#showMode();
    this.host.parts.texts.announce(isEditable ? 'accessibleEditableMode' : 'accessibleNavigationMode');
  }

  async begin(event?: Event, { isOverwriting = false }: BeginOptions = {}): Promise<boolean> {
    const { host } = this;
    const { current } = host.parts.active;
    const cell = current?.type === 'cell' ? host.cells.at(current.row, current.column) : undefined;
    if (!cell || !this.isEditable || this.#cell) return false;
    const cellContext = host.parts.blocks.contextOf(cell);
    if (!host.tell('beforeEdit', event, { cell: cell.element, cellContext })) {
      this.enterControls();
      return false;
    }
    this.#cell = { row: cell.row, column: cell.column };
    host.parts.blocks.redraw(cell);
    cell.element.classList.add(gridClass.editing, gridClass.active);
    // At once where it can be: the key that began it goes on into the field.
    const isThere = this.#focusIn(cell.element, isOverwriting);
    if (!isThere) await Context.getContext(cell.element).getBusyContext().whenReady();
    if (isThere || this.#focusIn(cell.element, isOverwriting)) return true;
    this.#cell = undefined;
    host.parts.blocks.redraw(cell);
    host.parts.active.show();
    return false;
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
      this.#focusIn(cell.element, false);
      return false;
    }
    this.#cell = undefined;
    const hadFocus = cell.element.contains(document.activeElement);
    host.parts.blocks.redraw(cell);
    if (hadFocus) host.root.focus({ preventScroll: true });
    host.parts.active.show();
    host.parts.changes.resume();
    return true;
  }

  enterControls(): boolean {
    const { element } = this.host.parts.active;
    if (!element || !this.#focusIn(element, false)) return false;
    this.#entered = element;
    return true;
  }

  leaveControls(): void {
    const element = this.#entered;
    this.#entered = undefined;
    if (!element) return;
    disableAllFocusableElements(element);
    this.host.parts.active.focus();
  }

  #focusIn(element: HTMLElement, isOverwriting: boolean): boolean {
    enableAllFocusableElements(element);
    const [first] = getFocusableElementsInNode(element).filter((each) => each !== element);
    if (!first) return false;
    first.focus();
    if (first instanceof HTMLInputElement || first instanceof HTMLTextAreaElement) {
      if (isOverwriting) first.select();
      else if (first instanceof HTMLTextAreaElement || first.selectionStart !== null) {
        first.setSelectionRange(first.value.length, first.value.length);
      }
    }
    return true;
  }

  #showMode(): void {
    const { classList } = this.host.root;
    classList.toggle('kx-datagrid-editable', this.isEditable);
    classList.toggle('kx-datagrid-read-only', this.host.read('editMode') === 'cellNavigation');
  }
}
