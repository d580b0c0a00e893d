/*
 * Writes hidden texts into the root of the grid and joins them to cells and headers by id.
 * `labelElement` makes an element's name out of the shared context and state texts plus its own
 * content, so `describeActive` only has to rewrite those two when the active item changes. Details
 * from `setContext` wait in `#positionDetails`: the next `describeActive` uses them up, or else a
 * microtask puts them into the `info` status element. `readActive` has the current position read
 * again by moving the focus between the element and a helper.
 */
import { getUniqueId } from '../../elements/uniqueId.ts';
import { spokenTextOf } from '../../kernel/dom/spokenText.ts';
import type { AccessibleContext } from '../../table/rowexpander/hostRows.ts';
import { gridClass } from '../classes.ts';
import type { HeaderAxis } from '../contexts.ts';
import { findDrawnIndex } from './active/findByKeys.ts';
import type { GridHost } from './host.ts';
import type { ActiveItem, TextsPart } from './parts.ts';

/** Elements without a role can't have an accessible name. */
const spokenRole = 'group';

type TextName = 'summary' | 'info' | 'state' | 'context';

const headerTexts = {
  row: 'accessibleRowHeaderContext',
  column: 'accessibleColumnHeaderContext',
  rowEnd: 'accessibleRowEndHeaderContext',
  columnEnd: 'accessibleColumnEndHeaderContext',
} as const satisfies Record<HeaderAxis, string>;

const labelTexts = {
  row: 'accessibleRowHeaderLabelContext',
  column: 'accessibleColumnHeaderLabelContext',
  rowEnd: 'accessibleRowEndHeaderLabelContext',
  columnEnd: 'accessibleColumnEndHeaderLabelContext',
} as const satisfies Record<HeaderAxis, string>;

/** Information about the user's position that comes from elsewhere, for example from the row expander in a tree. */
interface PositionDetails {
  readonly context: string;
  readonly state: string;
}

/** Tells screen reader users the size of the grid, their position in it, and what has changed. */
export class GridTexts implements TextsPart {
  readonly #elements: Readonly<Record<TextName, HTMLElement>>;
  /** Gets the focus briefly, so that screen readers read the same cell out again. */
  readonly #reader = document.createElement('div');
  #positionDetails: PositionDetails | undefined;

  constructor(private readonly host: GridHost) {
    const make = (name: TextName) => {
      const element = document.createElement('div');
      element.id = `${host.id}:${name}`;
      element.className = `kx-helper-hidden-accessible ${gridClass.context}`;
      return element;
    };
    this.#elements = { summary: make('summary'), info: make('info'), state: make('state'), context: make('context') };
  }

  attach(): void {
    const { root } = this.host;
    this.#elements.info.role = 'status';
    this.#reader.className = 'kx-helper-hidden-accessible';
    this.#reader.role = spokenRole;
    this.#reader.tabIndex = -1;
    root.append(...Object.values(this.#elements), this.#reader);
    // A description that is already set on the root is kept.
    if (!root.hasAttribute('aria-describedby')) root.setAttribute('aria-describedby', this.#elements.summary.id);
  }

  summarize(): void {
    const { windows, source, translate } = this.host;
    const texts = [translate('accessibleSummaryExact', { rownum: windows.row.end, colnum: windows.column.end })];
    if (source && 'getExpandedKeys' in source && typeof source.getExpandedKeys === 'function') {
      texts.push(translate('accessibleSummaryExpanded', { num: [...source.getExpandedKeys()].length }));
    }
    this.#elements.summary.textContent = `${texts.join('. ')}. `;
  }

  announce(key: string, parameters: object = {}): void {
    this.#elements.info.textContent = this.host.translate(key, parameters);
  }

  labelElement(element: HTMLElement): void {
    const { context, state } = this.#elements;
    // `aria-labelledby` below refers to the element itself, which needs an id for that; an
    // existing one is kept.
    element.id ||= getUniqueId();
    element.role = spokenRole;
    element.setAttribute('aria-labelledby', `${context.id} ${state.id} ${element.id}`);
  }

  unlabelElement(element: HTMLElement): void {
    element.role = null;
    element.removeAttribute('aria-labelledby');
  }

  get isReading(): boolean {
    return document.activeElement === this.#reader;
  }

  readActive(): boolean {
    const { active, selection } = this.host.parts;
    const { current } = active;
    // For a cell, the frontier of the selection is read instead of the active cell if there is
    // one.
    const corner = current?.type === 'cell' ? selection.frontier : undefined;
    const element = corner ? this.host.cells.at(corner.row, corner.column)?.element : active.element;
    if (!current || !element) return false;
    // Passing no former position makes `#describe` leave nothing out as unchanged.
    this.describeActive(corner ? { type: 'cell', ...corner } : current, undefined);
    this.#reader.setAttribute('aria-labelledby', element.getAttribute('aria-labelledby') ?? element.id);
    // Focusing what already has the focus would do nothing, so each call moves it to the other of
    // the two: to the helper first, back to the element the next time.
    (this.isReading ? element : this.#reader).focus({ preventScroll: true });
    return true;
  }

  describeActive(active: ActiveItem, before: ActiveItem | undefined): void {
    // `#describe` looks at the waiting details too, so they may be cleared only at the end.
    const texts = this.#describe(active, before);
    const positionText = texts.length > 0 ? `${texts.join(', ')}. ` : '';
    this.#elements.context.textContent = positionText + (this.#positionDetails?.context ?? '');
    this.#elements.state.textContent = this.#positionDetails?.state ?? '';
    this.#positionDetails = undefined;
  }

  setContext({ context = '', state = '', ancestors = [] }: Partial<AccessibleContext>): void {
    const isInCells = this.host.parts.active.current?.type === 'cell';
    // Labels of ancestors are joined with the text of their first cell, as far as that is drawn;
    // an ancestor outside the window gives just its label.
    const path = isInCells ? ancestors.map(({ key, label }) => `${label} ${this.#nameOf(key)}`.trim()) : [];
    const details = { context: [...path, context].filter(Boolean).join(', '), state };
    this.#positionDetails = details;
    // If the user is moving, `describeActive` adds this text to the new position. Otherwise, it has to be announced
    // separately.
    queueMicrotask(() => {
      // The comparison is by identity: it fails if `describeActive` has used the details or a
      // later `setContext` has replaced them, so nothing is said twice.
      if (this.#positionDetails !== details) return;
      this.#positionDetails = undefined;
      this.#elements.info.textContent = [details.context, state].filter(Boolean).join(', ');
    });
  }

  /** Returns the text of the first drawn cell in the row with a key. */
  #nameOf(key: unknown): string {
    const { cells, windows } = this.host;
    const row = findDrawnIndex(this.host, 'row', key);
    return row === undefined ? '' : spokenTextOf(cells.at(row, windows.column.first)?.element);
  }

  /** Returns only the changed part of the position: the column within a row, and the row within a column. */
  #describe(active: ActiveItem, before: ActiveItem | undefined): readonly string[] {
    const { translate, headers } = this.host;
    if (active.type === 'cell') {
      // Moving from row 2, column 3 to row 2, column 4 gives only the text for column 5, as
      // indexes start at 0. If both are unchanged, `isSameColumn` is false, so that the column is
      // still named. A waiting context text also takes the place of the row.
      const isSameRow = before?.type === 'cell' && before.row === active.row;
      const isSameColumn = !isSameRow && before?.type === 'cell' && before.column === active.column;
      return [
        ...(isSameRow || this.#positionDetails?.context
          ? []
          : [translate('accessibleRowContext', { index: active.row + 1 })]),
        ...(isSameColumn ? [] : [translate('accessibleColumnContext', { index: active.column + 1 })]),
      ];
    }
    const { axis, level } = active;
    if (active.type === 'label') {
      const isNewAxis = before?.type !== 'label' || before.axis !== axis;
      return isNewAxis ? [translate(labelTexts[axis], { level: level + 1 })] : [];
    }
    const isSameAxis = before?.type === 'header' && before.axis === axis;
    // A level is named only if the axis has several, and then on entering the axis or changing the
    // level: from index 4 to 5 on the same level, only the text for 6 is given.
    const isNewLevel = headers.levelCount(axis) > 1 && !(isSameAxis && before.level === level);
    return [
      ...(isSameAxis && before.index === active.index
        ? []
        : [translate(headerTexts[axis], { index: active.index + 1 })]),
      ...(isNewLevel ? [translate('accessibleLevelContext', { level: level + 1 })] : []),
    ];
  }
}
