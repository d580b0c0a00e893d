/*
 * Draws an element for each header level that has a label, puts it in a corner of the grid, and
 * gives it a position and size in a separate step. Labels are stored by axis and level, for
 * example `row 0`. The same name is written to the `data-label` attribute of the element, which is
 * how the check for a shared line finds it. Labels therefore have to be drawn before they are
 * placed, and placed again when the sizes of the levels change.
 */
import type { HeaderSet } from '../../../providers/gridContract.ts';
import { gridClass } from '../../classes.ts';
import type { HeaderAxis, LabelContext } from '../../contexts.ts';
import type { GridHost } from '../host.ts';
import { indexAxisOf } from '../types.ts';
import { applyRule, insertDrawn, insertNodes, insertText } from './drawing.ts';

/**
 * Whether labels of row and column headers share the line beside the innermost column headers. Each then gets half of
 * its height.
 */
export function isLabelLineShared({ frame, headers }: GridHost): boolean {
  const { topStart } = frame.corners;
  const innermost = `column ${headers.levelCount('column') - 1}`;
  // The space after `row` keeps `rowEnd` from matching. Without column levels, the name above is
  // `column -1`, which no label has, so the line isn't shared.
  const hasLabel = (match: string) => topStart.querySelector(`:scope > [data-label${match}]`) !== null;
  return hasLabel(`="${innermost}"`) && hasLabel('^="row "');
}

/** Draws the labels of the header levels, in the corners beside the headers. */
export class GridLabels {
  readonly #labels = new Map<
    string,
    { readonly element: HTMLElement; readonly axis: HeaderAxis; readonly level: number; readonly data: unknown }
  >();

  constructor(private readonly host: GridHost) {}

  clear(): void {
    for (const { element } of this.#labels.values()) element.remove();
    this.#labels.clear();
  }

  contextOf(axis: HeaderAxis, level: number): LabelContext | undefined {
    const label = this.#labels.get(`${axis} ${level}`);
    return label && this.#describe(axis, level, label.data, label.element);
  }

  /** Draws the labels that come with the first headers of an axis. Later headers don't replace them. */
  draw(axis: HeaderAxis, set: HeaderSet): void {
    if (!set.getLabel) return;
    for (let level = 0; level < set.getLevelCount(); level++) {
      const data = set.getLabel(level);
      const name = `${axis} ${level}`;
      // A level without a label stays open, so a later set can still supply one.
      if (data === undefined || data === null || this.#labels.has(name)) continue;
      const element = this.#make(axis, level, data);
      element.dataset.label = name;
      this.#labels.set(name, { element, axis, level, data });
      this.#cornerOf(axis).append(element);
    }
  }

  /** Aligns the labels with their levels. */
  place(sizesOf: (axis: HeaderAxis) => readonly number[]): void {
    const isShared = isLabelLineShared(this.host);
    for (const { element, axis, level } of this.#labels.values()) {
      const sizes = sizesOf(axis);
      // Takes the levels between the start of the corner and this one. Level 0 is the farthest
      // from the cells, so on an end axis the higher levels come first: with sizes of 30, 20 and
      // 10, level 1 begins at 30px for `row`, but at 10px for `rowEnd`.
      const outer = axis === indexAxisOf(axis) ? sizes.slice(0, level) : sizes.slice(level + 1);
      const before = outer.reduce((sum, size) => sum + size, 0);
      const size = sizes[level] ?? 0;
      const { style } = element;
      if (indexAxisOf(axis) === 'row') {
        style.insetInlineStart = `${before}px`;
        style.inlineSize = `${size}px`;
        // At the bottom of the corner, in line with the innermost column headers.
        const innermostHeight = sizesOf('column').at(-1) ?? 0;
        // Labels of `rowEnd` are in another corner and keep the full height. Rounding down here
        // and up for the column label makes the halves add up: 25 is split into 12 and 13.
        style.blockSize = `${axis === 'row' && isShared ? Math.floor(innermostHeight / 2) : innermostHeight}px`;
      } else {
        style.insetBlockStart = `${before}px`;
        style.blockSize = `${isShared && axis === 'column' && level === sizes.length - 1 ? Math.ceil(size / 2) : size}px`;
      }
    }
  }

  #make(axis: HeaderAxis, level: number, data: unknown): HTMLElement {
    const { read, drawTemplate } = this.host;
    const element = document.createElement('div');
    const context = () => this.#describe(axis, level, data, element);
    const options = read('header')?.[axis]?.label;
    const className = applyRule(options?.className, context);
    element.className = [gridClass.headerLabel, `kx-datagrid-${indexAxisOf(axis)}-header-label`, className]
      .filter(Boolean)
      .join(' ');
    // Replaces the whole inline style, so it has to come before `place` writes the position and
    // size.
    element.style.cssText = applyRule(options?.style, context) ?? '';
    if (options?.renderer) {
      insertDrawn(element, options.renderer(context()));
      return element;
    }
    const nodes = drawTemplate([options?.template], context);
    if (nodes) insertNodes(element, nodes);
    else insertText(element, data);
    return element;
  }

  #describe(axis: HeaderAxis, level: number, data: unknown, parentElement: HTMLElement): LabelContext {
    const { root, read } = this.host;
    return { componentElement: root, datasource: read('data'), parentElement, axis, level, data };
  }

  #cornerOf(axis: HeaderAxis): HTMLElement {
    const { corners } = this.host.frame;
    if (axis === 'rowEnd') return corners.topEnd;
    return axis === 'columnEnd' ? corners.bottomStart : corners.topStart;
  }
}
