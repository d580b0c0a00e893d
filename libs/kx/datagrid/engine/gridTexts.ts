import type { AccessibleContext } from '../../table/rowexpander/hostRows.ts';
import { gridClass } from '../classes.ts';
import type { HeaderAxis } from '../contexts.ts';
import type { GridHost } from './host.ts';
import type { ActiveThing, TextsPart } from './parts.ts';

type Line = 'summary' | 'info' | 'state' | 'context';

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

/** Tells those who hear the page how large the grid is, where they are in it, and what has changed. */
export class GridTexts implements TextsPart {
  readonly #lines: Readonly<Record<Line, HTMLElement>>;
  /** What somebody else knows of the place, such as the arrow of a row in a tree. */
  #pending = '';

  constructor(private readonly host: GridHost) {
    const make = (name: Line) => {
      const element = document.createElement('div');
      element.id = `${host.id}:${name}`;
      element.className = `kx-helper-hidden-accessible ${gridClass.context}`;
      return element;
    };
    this.#lines = { summary: make('summary'), info: make('info'), state: make('state'), context: make('context') };
  }

  attach(): void {
    const { root } = this.host;
    this.#lines.info.role = 'status';
    root.append(...Object.values(this.#lines));
    if (!root.hasAttribute('aria-describedby')) root.setAttribute('aria-describedby', this.#lines.summary.id);
  }

  summarize(): void {
    const { windows, source, translate } = this.host;
    const texts = [translate('accessibleSummaryExact', { rownum: windows.row.end, colnum: windows.column.end })];
    if (source && 'getExpandedKeys' in source && typeof source.getExpandedKeys === 'function') {
      texts.push(translate('accessibleSummaryExpanded', { num: [...source.getExpandedKeys()].length }));
    }
    this.#lines.summary.textContent = `${texts.join('. ')}. `;
  }

  announce(key: string, parameters: object = {}): void {
    this.#lines.info.textContent = this.host.translate(key, parameters);
  }

  readActive(): void {
    const { info } = this.#lines;
    const { current, element } = this.host.parts.active;
    const place = current ? this.#describe(current, undefined) : [];
    const text = [...place, element?.textContent.trim() ?? ''].filter(Boolean).join(', ');
    // The same text is read out only when something in it is new.
    info.textContent = info.textContent === text ? `${text}\u00a0` : text;
  }

  tellActive(active: ActiveThing, before: ActiveThing | undefined): void {
    const texts = this.#describe(active, before);
    const place = texts.length > 0 ? `${texts.join(', ')}. ` : '';
    this.#lines.context.textContent = place + this.#pending;
    this.#pending = '';
  }

  setContext({ context, state, ancestors }: AccessibleContext): void {
    const { cells, parts } = this.host;
    const { current } = parts.active;
    const textOf = (key: unknown) => {
      for (const cell of cells.all()) if (cell.keys.row === key) return cell.element.textContent.trim();
      return '';
    };
    const path = current?.type === 'cell' ? ancestors.map(({ key, label }) => `${label} ${textOf(key)}`) : [];
    this.#pending = [...path, context].join(', ');
    this.#lines.state.textContent = state;
    if (current) this.tellActive(current, undefined);
  }

  /** Only what is new: along a row the column, and the other way round. */
  #describe(active: ActiveThing, before: ActiveThing | undefined): readonly string[] {
    const { translate, headers } = this.host;
    if (active.type === 'cell') {
      const isSameRow = before?.type === 'cell' && before.row === active.row;
      const isSameColumn = !isSameRow && before?.type === 'cell' && before.column === active.column;
      return [
        ...(isSameRow || this.#pending ? [] : [translate('accessibleRowContext', { index: active.row + 1 })]),
        ...(isSameColumn ? [] : [translate('accessibleColumnContext', { index: active.column + 1 })]),
      ];
    }
    if (active.type === 'label') return [translate(labelTexts[active.axis], { level: active.level + 1 })];
    const isSameAxis = before?.type === 'header' && before.axis === active.axis;
    const isNewLevel = headers.levelCount(active.axis) > 1 && !(isSameAxis && before.level === active.level);
    return [
      ...(isSameAxis && before.index === active.index
        ? []
        : [translate(headerTexts[active.axis], { index: active.index + 1 })]),
      ...(isNewLevel ? [translate('accessibleLevelContext', { level: active.level + 1 })] : []),
    ];
  }
}
