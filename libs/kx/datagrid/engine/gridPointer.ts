import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import type { GridPlace } from '../../providers/older/gridContract.ts';
import { gridClass } from '../classes.ts';
import type { GridActive } from './gridActive.ts';
import type { GridEditing } from './gridEditing.ts';
import type { GridSorting } from './gridSorting.ts';
import type { GridHost } from './host.ts';
import type { GridPart } from './parts.ts';
import { indexAxisOf } from './types.ts';

/** Turns presses of the mouse and of fingers into what they mean in a grid. */
export class GridPointer implements GridPart {
  #isDrawing = false;

  constructor(
    private readonly host: GridHost,
    private readonly active: GridActive,
    private readonly editing: GridEditing,
    private readonly sorting: GridSorting,
  ) {}

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    databody.addEventListener('pointerdown', (event) => this.#press(event), { signal: ended });
    databody.addEventListener('pointerover', (event) => this.#draw(event), { signal: ended });
    databody.addEventListener('click', (event) => this.#click(event), { signal: ended });
    databody.addEventListener('dblclick', (event) => void this.#edit(event), { signal: ended });
    window.addEventListener('pointerup', () => this.#release(), { signal: ended });
    window.addEventListener('pointercancel', () => this.#release(), { signal: ended });
  }

  #press(event: PointerEvent): void {
    const { host, editing } = this;
    if (host.parts.resize.start(event)) return;
    const cell = host.cells.around(event.target);
    const edited = editing.cell;
    if (edited && !(cell?.row === edited.row && cell.column === edited.column)) void editing.end({ event });
    const isMouse = event.pointerType !== 'touch' && event.button === 0;
    this.#isDrawing = isMouse && cell !== undefined && !event.shiftKey && host.parts.selection.isMultiple;
  }

  #draw(event: PointerEvent): void {
    if (event.buttons === 0) this.#isDrawing = false;
    const cell = this.#isDrawing ? this.host.cells.around(event.target) : undefined;
    const { current } = this.active;
    if (!cell || current?.type !== 'cell' || (cell.row === current.row && cell.column === current.column)) return;
    const { selection } = this.host.parts;
    selection.frontier = placeOf(cell);
    selection.extendTo(selection.frontier, event);
  }

  #release(): void {
    this.#isDrawing = false;
  }

  #click(event: MouseEvent): void {
    const { host, sorting, active } = this;
    const { target } = event;
    const cell = host.cells.around(target);
    const { selection } = host.parts;
    if (cell) {
      const edited = this.editing.cell;
      if (edited?.row === cell.row && edited.column === cell.column) return;
      // What a press and a drag selected stays.
      if (selection.frontier && !event.shiftKey && selection.ranges.length > 0 && this.#isDrawn(cell)) return;
      this.#clickCell(event, placeOf(cell));
      return;
    }
    const header = host.headers.around(target);
    if (!header || !(target instanceof Element) || host.parts.resize.isOnEdge(event)) return;
    void active.activate({ type: 'header', axis: header.axis, index: header.index, level: header.level }, { event });
    if (target.closest(`.${gridClass.disclosureIcon}`)) sorting.toggleGroup(header);
    else if (selection.unit === 'none' || target.closest(`.${gridClass.sortIcon}`)) sorting.toggle(header, event);
    else {
      const { index, extent } = header;
      selection.selectAlong(indexAxisOf(header.axis), index, index + extent - 1, {
        event,
        isAdded: isMetaKeyPressed(event),
      });
    }
  }

  #isDrawn({ row, column }: GridPlace<number>): boolean {
    const { frontier } = this.host.parts.selection;
    const { current } = this.active;
    return frontier?.row === row && frontier.column === column && current?.type === 'cell';
  }

  #clickCell(event: MouseEvent, place: GridPlace<number>): void {
    const { selection } = this.host.parts;
    if (event.shiftKey && selection.isMultiple) {
      selection.frontier = place;
      selection.extendTo(place, event);
      return;
    }
    selection.frontier = undefined;
    void this.active.activate({ type: 'cell', ...place }, { event });
    selection.select(place, { event, isAdded: isMetaKeyPressed(event) });
  }

  async #edit(event: MouseEvent): Promise<void> {
    const { editing, host } = this;
    if (host.parts.resize.fit(event)) return;
    const cell = host.cells.around(event.target);
    if (!cell || !editing.canEdit || editing.cell) return;
    event.preventDefault();
    await this.active.activate({ type: 'cell', ...placeOf(cell) }, { event });
    if (!editing.isEditable) editing.setEditable(true, event);
    await editing.begin(event);
  }
}

const placeOf = ({ row, column }: GridPlace<number>): GridPlace<number> => ({ row, column });
