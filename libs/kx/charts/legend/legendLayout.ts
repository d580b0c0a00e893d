/*
 * Calculates where each title, collapse button and item of a legend goes, without drawing
 * anything. `layoutLegend` takes off the outer gaps, lets `Layout` place the sections recursively,
 * and repeats that in a narrower space if a scrollbar needs room. Each step returns a block, which
 * is a list of parts with the box around them, and parents combine the blocks of their children.
 * Alignment and mirroring come last, because they need the size of the whole content.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { _calcColumns } from './columns.ts';
import type { Alignment, LegendGaps, LegendItem, LegendOptions, LegendSection } from './legendOptions.ts';

/** Measurements of fonts and symbols that the layout needs. The gaps are already scaled. */
export interface LegendMeasures {
  readonly gaps: LegendGaps;
  readonly symbolWidth: number;
  readonly rowHeight: number;
  readonly buttonWidth: number;
  readonly buttonHeight: number;
  readonly isRightToLeft: boolean;
  measureItem(text: string | undefined): number;
  /** Truncates the title if it's wider than the space. Undefined if nothing of it fits. */
  fitTitle(title: string, section: LegendSection | undefined, maxWidth: number): FittedTitle | undefined;
}

export interface FittedTitle {
  readonly text: string;
  readonly w: number;
  readonly h: number;
}

/** Indexes of a section and its ancestors, starting with the outermost one. */
export type SectionPath = readonly number[];

interface Placed {
  readonly box: Rectangle;
}

export interface PlacedTitle extends Placed {
  readonly type: 'title';
  readonly text: string;
  /** Undefined for the title of the whole legend. */
  readonly section: LegendSection | undefined;
  /** Alignment within the whole legend. Undefined if the title stays at the position in its section. */
  readonly halign: Alignment | undefined;
}

export interface PlacedButton extends Placed {
  readonly type: 'button';
  readonly section: LegendSection;
  readonly path: SectionPath;
}

export interface PlacedItem extends Placed {
  readonly type: 'item';
  readonly item: LegendItem;
  readonly path: SectionPath;
  readonly index: number;
  /**
   * Width that is available for the text. In columns it can be smaller than the text itself.
   */
  readonly textWidth: number;
}

export type LegendPart = PlacedTitle | PlacedButton | PlacedItem;

/** Parts of the legend, with the box around them. */
interface Block {
  readonly box: Rectangle;
  readonly parts: readonly LegendPart[];
}

export interface LegendLayout extends Block {
  /** True if the content is higher than the space. */
  readonly isScrolling: boolean;
}

/**
 * Share of the free space that goes before the content. With 114 pixels free, `center` moves it by
 * 57 and `end` by 114.
 */
const shares = { start: 0, center: 0.5, end: 1, top: 0, middle: 0.5, bottom: 1 } as const;

export const isCollapsed = ({ expanded }: LegendSection) => expanded === 'off' || expanded === false;
export const isCollapsible = ({ collapsible }: LegendSection) => collapsible === 'on' || collapsible === true;

/**
 * The fallback is used only for an empty list and never enlarges the result.
 */
function union(boxes: readonly Rectangle[], fallback: Rectangle): Rectangle {
  return boxes.length > 0 ? boxes.reduce((all, box) => all.getUnion(box)) : fallback;
}

/**
 * Returns a copy in which the box and all parts are shifted by the same distance. The original
 * block stays as it is, but both refer to the same items and sections.
 */
function move({ box, parts }: Block, dx: number, dy = 0): Block {
  const moved = ({ x, y, w, h }: Rectangle) => new Rectangle(x + dx, y + dy, w, h);
  return { box: moved(box), parts: parts.map((part) => ({ ...part, box: moved(part.box) })) };
}

/** Returns the space that remains below this height. */
const below = ({ x, y, w, h }: Rectangle, height: number) => new Rectangle(x, y + height, w, h - height);

/**
 * Places everything from left to right. For right-to-left languages, `layoutLegend` mirrors the result, so that this
 * class can ignore the direction.
 */
class Layout {
  readonly #options: LegendOptions;
  readonly #measures: LegendMeasures;

  constructor(options: LegendOptions, measures: LegendMeasures) {
    this.#options = options;
    this.#measures = measures;
  }

  placeContents(space: Rectangle): Block {
    const { title, titleHalign = 'start', sections = [] } = this.#options;
    const titlePart = this.#placeTitle(title, undefined, space, titleHalign);
    // A title that is missing or doesn't fit takes no gap either.
    const remaining = titlePart ? below(space, titlePart.box.h + this.#measures.gaps.titleGapHeight) : space;
    const content = this.#placeSections(sections, remaining, []);
    if (!titlePart) return content;
    return { box: union([titlePart.box, content.box], space), parts: [titlePart, ...content.parts] };
  }

  #placeTitle(
    title: string | undefined,
    section: LegendSection | undefined,
    space: Rectangle,
    halign?: Alignment,
  ): PlacedTitle | undefined {
    const fitted = title ? this.#measures.fitTitle(title, section, space.w) : undefined;
    if (!fitted) return undefined;
    const box = new Rectangle(space.x, space.y, fitted.w, fitted.h);
    return { type: 'title', text: fitted.text, section, halign, box };
  }

  #placeSections(sections: readonly LegendSection[], space: Rectangle, path: SectionPath): Block {
    const blocks =
      this.#options.orientation === 'vertical'
        ? this.#stackSections(sections, space, path)
        : this.#alignRows(this.#flowSections(sections, space, path));
    // Without sections, the box is empty but stays at the start of the space, so that a union with
    // it doesn't stretch to another place.
    const box = union(
      blocks.map((block) => block.box),
      new Rectangle(space.x, space.y, 0, 0),
    );
    return { box, parts: blocks.flatMap(({ parts }) => parts) };
  }

  /**
   * A collapsed section shows only its heading, so the next one follows at the smaller distance.
   */
  #gapAfter(section: LegendSection): number {
    const { titleGapHeight, sectionGapHeight } = this.#measures.gaps;
    return isCollapsed(section) ? titleGapHeight : sectionGapHeight;
  }

  #stackSections(sections: readonly LegendSection[], space: Rectangle, path: SectionPath): readonly Block[] {
    let remaining = space;
    return sections.map((section, index) => {
      const block = this.#placeVertically(section, remaining, [...path, index], false);
      // Each section starts where the previous one ended, so the sections have to be handled in
      // order.
      remaining = below(remaining, block.box.h + this.#gapAfter(section));
      return block;
    });
  }

  /**
   * Places sections in rows. A section that is wider than a whole row gets its own space, with its items in columns.
   */
  #flowSections(
    sections: readonly LegendSection[],
    space: Rectangle,
    path: SectionPath,
  ): readonly (readonly Block[])[] {
    // `remaining` is the space below all finished rows, and `rowSpace` is what is left to the
    // right in the current row.
    const rows: Block[][] = [];
    let [remaining, rowSpace, currentRow]: [Rectangle, Rectangle, Block[]] = [space, space.clone(), []];
    sections.forEach((section, index) => {
      const sectionPath = [...path, index];
      const block = this.#placeInRow(section, rowSpace, sectionPath);
      // `#placeInRow` doesn't limit the width of the items, so the check is here. It returns no
      // block for sections that are nested or collapsible, and these always continue below.
      if (block && block.box.w <= rowSpace.w) {
        // The row is added with its first block, and later blocks are pushed into the same array.
        // That way no empty rows arise.
        if (currentRow.length === 0) rows.push(currentRow);
        currentRow.push(block);
        const usedWidth = block.box.w + this.#measures.gaps.sectionGapWidth;
        rowSpace = new Rectangle(rowSpace.x + usedWidth, rowSpace.y, rowSpace.w - usedWidth, rowSpace.h);
        return;
      }
      const gap = this.#gapAfter(section);
      // Closes the current row below its highest block. If it's empty, `remaining` is already at
      // the right place.
      if (currentRow.length > 0) remaining = below(remaining, Math.max(...currentRow.map(({ box }) => box.h)) + gap);
      // A second attempt with the full width: a section that is too wide for the rest of a row can
      // still fit on a line of its own.
      const singleRow = this.#placeInRow(section, remaining, sectionPath);
      const ownRow =
        singleRow && singleRow.box.w <= remaining.w
          ? singleRow
          : this.#placeVertically(section, remaining, sectionPath, true);
      rows.push([ownRow]);
      remaining = below(remaining, ownRow.box.h + gap);
      // The next section starts a new row below this one, even if there is space beside it.
      [rowSpace, currentRow] = [remaining.clone(), []];
    });
    return rows;
  }

  /**
   * Aligns the rows with each other, relative to the widest one. If rows are 94 and 120 wide and
   * the alignment is `end`, the first one moves by 26. `layoutLegend` aligns the result as a whole
   * later.
   */
  #alignRows(rows: readonly (readonly Block[])[]): readonly Block[] {
    const boxes = rows.map((row) =>
      union(
        row.map(({ box }) => box),
        new Rectangle(),
      ),
    );
    const width = Math.max(0, ...boxes.map(({ w }) => w));
    const share = shares[halignOf(this.#options)];
    return rows.flatMap((row, index) => row.map((block) => move(block, share * (width - (boxes[index]?.w ?? 0)))));
  }

  /**
   * Places the heading, then nested sections, then the section's own items, from top to bottom.
   */
  #placeVertically(section: LegendSection, space: Rectangle, path: SectionPath, isRowFlow: boolean): Block {
    const { gaps, buttonWidth, buttonHeight } = this.#measures;
    // If scrolling is allowed, the height doesn't limit the number of rows, so without row flow
    // the items form a single column. If it's off, they wrap into more columns once the height is
    // used up.
    const height = this.#options.scrolling === 'off' ? space.h : Number.POSITIVE_INFINITY;
    const scrollableSpace = new Rectangle(space.x, space.y, space.w, height);
    const heading: LegendPart[] = [];
    let titleSpace = scrollableSpace;
    if (isCollapsible(section)) {
      const box = new Rectangle(scrollableSpace.x, scrollableSpace.y, buttonWidth, buttonHeight);
      heading.push({ type: 'button', section, path, box });
      const usedWidth = buttonWidth + gaps.symbolGapWidth;
      titleSpace = new Rectangle(
        scrollableSpace.x + usedWidth,
        scrollableSpace.y,
        scrollableSpace.w - usedWidth,
        scrollableSpace.h,
      );
    }
    // Only a title of an outermost section without a button is aligned within the legend. Others
    // must stay beside their button or above their nested content.
    const isAlignedInLegend = heading.length === 0 && path.length <= 1;
    const halign = isAlignedInLegend ? (section.titleHalign ?? this.#options.titleHalign ?? 'start') : undefined;
    const title = this.#placeTitle(section.title, section, titleSpace, halign);
    if (title) heading.push(this.#centreBeside(title, heading[0]));
    const headingBox = union(
      heading.map(({ box }) => box),
      new Rectangle(scrollableSpace.x, scrollableSpace.y, 0, 0),
    );
    const { items = [], sections = [] } = section;
    // The items of a collapsed section get no parts at all, so nothing that works on the parts
    // sees them.
    if (isCollapsed(section) || (items.length === 0 && sections.length === 0))
      return { box: headingBox, parts: heading };
    let remaining = headingBox.h > 0 ? below(scrollableSpace, headingBox.h + gaps.titleGapHeight) : scrollableSpace;
    const blocks: Block[] = [{ box: headingBox, parts: heading }];
    if (sections.length > 0) {
      const nested = this.#placeSections(sections, remaining, path);
      blocks.push(nested);
      remaining = below(remaining, nested.box.h + gaps.sectionGapHeight);
    }
    if (items.length > 0) blocks.push(this.#placeColumns(items, remaining, path, isRowFlow));
    const box = union(
      blocks.map((block) => block.box),
      headingBox,
    );
    return { box, parts: blocks.flatMap(({ parts }) => parts) };
  }

  #centreBeside(title: PlacedTitle, button: LegendPart | undefined): PlacedTitle {
    if (!button) return title;
    const { x, y, w, h } = title.box;
    // A title of 14 beside a button of 30 moves down by 8. A title that is higher than the button
    // stays at the top.
    return { ...title, box: new Rectangle(x, y + Math.max(0, (button.box.h - h) / 2), w, h) };
  }

  #placeColumns(items: readonly LegendItem[], space: Rectangle, path: SectionPath, isRowFlow: boolean): Block {
    const { gaps, symbolWidth, rowHeight } = this.#measures;
    const { rowGap, columnGap } = gaps;
    const symbolSpace = symbolWidth + gaps.symbolGapWidth;
    // All columns are as wide as the widest item of the section, so that the symbols line up.
    const itemWidth = Math.ceil(
      symbolSpace + Math.max(0, ...items.map(({ text }) => this.#measures.measureItem(text))),
    );
    const columns = _calcColumns(
      { width: space.w, height: space.h, isRowFlow },
      { count: items.length, itemWidth, symbolWidth, rowHeight, rowGap, columnGap },
    );
    // Too little space for any item leaves an empty block instead of an error.
    if (columns.rows === 0) return { box: new Rectangle(space.x, space.y, 0, 0), parts: [] };
    const parts = items.slice(0, columns.rows * columns.columns).map((item, index): PlacedItem => {
      // Fills columns from top to bottom: with 3 rows, index 3 is at the top of the second column.
      const [column, row] = [Math.floor(index / columns.rows), index % columns.rows];
      const [x, y] = [space.x + column * (columns.width + columnGap), space.y + row * (rowHeight + rowGap)];
      const box = new Rectangle(x, y, columns.width, rowHeight);
      return { type: 'item', item, path, index, textWidth: Math.max(0, columns.width - symbolSpace), box };
    });
    // There is no gap after the last column: 3 columns of 60 with gaps of 10 are 3 * 70 - 10 = 200
    // wide.
    const width = Math.min(columns.columns * (columns.width + columnGap) - columnGap, space.w);
    const height = columns.rows * (rowHeight + rowGap) - rowGap;
    return { box: new Rectangle(space.x, space.y, width, height), parts };
  }

  /**
   * Places the section on one line, however wide it gets. Undefined if it contains other sections or can be collapsed.
   */
  #placeInRow(section: LegendSection, space: Rectangle, path: SectionPath): Block | undefined {
    const { gaps, symbolWidth, rowHeight } = this.#measures;
    const { items = [], sections = [] } = section;
    if (sections.length > 0 || isCollapsible(section)) return undefined;
    // No alignment is passed, so the title keeps its place in front of the items.
    const title = this.#placeTitle(section.title, section, space);
    if (items.length === 0) {
      return title ? { box: title.box, parts: [title] } : { box: new Rectangle(space.x, space.y, 0, 0), parts: [] };
    }
    const height = Math.max(rowHeight, title?.box.h ?? 0);
    let x = space.x + (title ? title.box.w + gaps.titleGapWidth : 0);
    const parts: LegendPart[] = title ? [title] : [];
    items.forEach((item, index) => {
      const textWidth = Math.ceil(this.#measures.measureItem(item.text));
      const width = symbolWidth + gaps.symbolGapWidth + textWidth;
      parts.push({ type: 'item', item, path, index, textWidth, box: new Rectangle(x, space.y, width, rowHeight) });
      x += width + gaps.columnGap;
    });
    // Titles and items can have different heights, so each is centered on the line. A title of 14
    // on a line of 16 moves down by 1.
    const centred = parts.map((part) => {
      const { box } = part;
      return { ...part, box: new Rectangle(box.x, space.y + (height - box.h) / 2, box.w, box.h) };
    });
    // `x` is already one column gap past the last item, so that gap is taken off again.
    return { box: new Rectangle(space.x, space.y, x - gaps.columnGap - space.x, height), parts: centred };
  }
}

/** Width that is reserved for the scrollbar, including a gap. */
export const SCROLLBAR_SPACE = 8;

const halignOf = ({ hAlign, halign = 'start' }: LegendOptions) => hAlign ?? halign;
const valignOf = ({ vAlign, valign = 'top' }: LegendOptions) => vAlign ?? valign;

function alignTitle(part: LegendPart, { x, w }: Rectangle): LegendPart {
  if (part.type !== 'title' || !part.halign) return part;
  const { box } = part;
  // A title of 40 in a content of 80 that starts at 3 moves to 3 + 0.5 * 40 = 23 for `center`.
  return { ...part, box: new Rectangle(x + shares[part.halign] * (w - box.w), box.y, box.w, box.h) };
}

/**
 * Returns the position of each part of the legend, and the space that all of it takes. Undefined if nothing can be
 * drawn.
 */
export function layoutLegend(
  options: LegendOptions,
  space: Rectangle,
  measures: LegendMeasures,
): LegendLayout | undefined {
  const { outerGapWidth: gapX, outerGapHeight: gapY } = measures.gaps;
  const innerSpace = new Rectangle(space.x + gapX, space.y + gapY, space.w - 2 * gapX, space.h - 2 * gapY);
  // The outer gaps can use up all of the space: with gaps of 3, a width of 6 leaves nothing.
  if (innerSpace.w <= 0 || innerSpace.h <= 0) return undefined;
  const layout = new Layout(options, measures);
  const unscrolled = layout.placeContents(innerSpace);
  const isScrolling = unscrolled.box.h > innerSpace.h;
  // Reserves space for the scrollbar, so that no text ends under it.
  const reachesScrollbar = isScrolling && unscrolled.box.w > innerSpace.w - SCROLLBAR_SPACE;
  const contentSpace = reachesScrollbar
    ? new Rectangle(innerSpace.x, innerSpace.y, innerSpace.w - SCROLLBAR_SPACE, innerSpace.h)
    : innerSpace;
  // The second pass is needed only if the content would extend into the space for the scrollbar.
  // Narrower content keeps its first layout.
  const content = reachesScrollbar ? layout.placeContents(contentSpace) : unscrolled;
  if (content.box.w <= 0 || content.box.h <= 0) return undefined;
  // The box of a scrolling legend ends with the space, while its parts keep their positions beyond
  // that.
  const height = Math.min(content.box.h, contentSpace.h);
  // Aligns within the space without the scrollbar, so that `end` doesn't push content under it.
  const dx = contentSpace.x - content.box.x + shares[halignOf(options)] * (contentSpace.w - content.box.w);
  const dy = contentSpace.y - content.box.y + shares[valignOf(options)] * (contentSpace.h - height);
  const { box, parts } = move(content, dx, dy);
  // Mirrors around the middle of the whole space: in a width of 200 from 0, a box at 48 with a
  // width of 35 moves to 117.
  const mirror = ({ x, y, w, h }: Rectangle) =>
    measures.isRightToLeft ? new Rectangle(2 * space.x + space.w - x - w, y, w, h) : new Rectangle(x, y, w, h);
  return {
    box: mirror(new Rectangle(box.x - gapX, box.y - gapY, box.w + 2 * gapX, height + 2 * gapY)),
    parts: parts.map((part) => {
      // Uses the box before mirroring, so titles have to be aligned first. After mirroring,
      // `start` is then on the right in right-to-left languages.
      const aligned = alignTitle(part, box);
      return { ...aligned, box: mirror(aligned.box) };
    }),
    isScrolling,
  };
}
