/*
 * Draws a complete n-box in one pass and returns the parts it has created, which keyboard
 * navigation then searches. Titles come first because they decide how much room the grid gets,
 * then the cells, then their content, which needs the finished cells. The content is either
 * counts, single nodes with overflow buttons, or bubbles for groups with an optional drawer on
 * top. The steps share the cells, bubbles, nodes and overflow buttons through fields. The two maps
 * are never cleared and are handed out as they are, so each render needs a renderer of its own.
 */
import { formatWhole } from '../charts/axis/valueFormatter.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import { ClipPath } from '../plx/scene/clipPath.ts';
import type { Container } from '../plx/scene/container.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';
import type { OutputText } from '../plx/text/outputText.ts';
import { TextUtils } from '../plx/text/textUtils.ts';
import { Agent } from '../plx/util/agent.ts';
import { layoutGroups } from './model/forceLayout.ts';
import { getCellDims } from './model/grid.ts';
import { compareSizes } from './model/groups.ts';
import { spreadOut } from './model/spreadOut.ts';
import type { NBoxBand } from './nboxOptions.ts';
import { NBoxCategoryNode } from './parts/categoryNode.ts';
import { NBoxDrawer } from './parts/drawer.ts';
import { NBoxCell } from './parts/nboxCell.ts';
import { NBoxNode } from './parts/nboxNode.ts';
import { calculateNodeLayout, getNodeWidth, type NodeLayout } from './parts/nodeLayout.ts';
import { NBoxOverflowButton } from './parts/overflowButton.ts';
import { createText, type NBoxView } from './parts/view.ts';

/** Everything that one render has drawn. */
export interface NBoxPicture {
  readonly container: Container;
  /**
   * The position in the array is the index of the cell, which equals row * columns + column.
   */
  readonly cells: readonly NBoxCell[];
  /** By their indexes in the data. */
  readonly nodes: ReadonlyMap<number, NBoxNode>;
  /** Each represents a group of nodes. */
  readonly bubbles: readonly NBoxCategoryNode[];
  /** By the index of the cell. */
  readonly overflows: ReadonlyMap<number, NBoxOverflowButton>;
  /**
   * Undefined unless the nodes are grouped, the cells don't show just counts, and the options name
   * an existing group.
   */
  readonly drawer: NBoxDrawer | undefined;
}

/** Share of the grid that the bubbles fill if groups extend across cells, and opacity of these bubbles. */
const ACROSS_SHARE = 0.15;
const ACROSS_ALPHA = 0.8;
/** Gap between the bubbles within a cell, and maximum side length of a bubble for one node, in pixels. */
const [WITHIN_GAP, WITHIN_SCALE] = [3, 40];
/** Maximum font size of counts, in pixels. */
const LARGEST_COUNT = 32;

/** Draws the n-box into a container. */
export class NBoxRenderer {
  /**
   * Filled in the order of drawing, which navigation uses as the reading order. Nodes hidden
   * behind an overflow button have no entry.
   */
  readonly #nodes = new Map<number, NBoxNode>();
  readonly #overflows = new Map<number, NBoxOverflowButton>();
  readonly #isRightToLeft: boolean;
  /** Height of the tallest text in the cell headers. */
  readonly #labelHeight: number;
  /**
   * Set before any content is drawn, because the later steps look up cells here by index.
   */
  #cells: readonly NBoxCell[] = [];
  #bubbles: readonly NBoxCategoryNode[] = [];

  constructor(
    private readonly view: NBoxView,
    private readonly container: Container,
  ) {
    this.#isRightToLeft = Agent.isRightToLeft(view.getCtx());
    const { labelStyle, countLabelStyle, showCount } = view.getStyles().cellDefaults ?? {};
    const { cells } = view.model;
    // A style counts only if some cell uses it: the label style if a cell has a label, the count
    // style if a cell's own setting, or else the default, is "on". Otherwise its height is 0, so
    // that headers take no room for text that no cell has.
    const styles = [
      cells.some(({ label }) => label) && labelStyle,
      cells.some((cell) => (cell.showCount ?? showCount) === 'on') && countLabelStyle,
    ];
    this.#labelHeight = Math.max(
      0,
      ...styles.map((style) => (style ? TextUtils.getTextStringHeight(view.getCtx(), style) : 0)),
    );
  }

  render(bounds: Rectangle): NBoxPicture {
    const grid = this.#renderTitles(bounds);
    this.#renderCells(grid);
    // Without nodes, the titles and the empty cells are still drawn. The steps for the content can
    // rely on at least one node, for example when they divide by the number of nodes.
    const drawer = this.view.model.nodes.length > 0 ? this.#renderContent(grid) : undefined;
    const [nodes, overflows] = [this.#nodes, this.#overflows];
    return { container: this.container, cells: this.#cells, nodes, bubbles: this.#bubbles, overflows, drawer };
  }

  #getCellBounds(cell: number, bounds: Rectangle): Rectangle {
    const { model } = this.view;
    const { cellGap, cellInnerPadding, minimumCellSize } = this.view.getLayout();
    const grid = {
      rows: model.rows.length,
      columns: model.columns.length,
      maximizedRow: model.maximizedRow,
      maximizedColumn: model.maximizedColumn,
      reducedSize: cellGap + Math.max(minimumCellSize, this.#labelHeight + 2 * cellInnerPadding),
      isRightToLeft: this.#isRightToLeft,
    };
    return getCellDims(grid, model.getRowOf(cell), model.getColumnOf(cell), bounds);
  }

  /** Draws the titles and labels of rows and columns. Returns the remaining area for the grid. */
  #renderTitles(bounds: Rectangle): Rectangle {
    const { rowsTitle, columnsTitle } = this.view.getOptions();
    const { rowsTitleStyle, columnsTitleStyle, rowLabelStyle, columnLabelStyle } = this.view.getStyles();
    const { componentGap, titleGap, titleComponentGap } = this.view.getLayout();
    const { model } = this.view;
    const write = (text: string, style: CSSStyle | undefined) => createText(this.view.getCtx(), text, style, 'center');
    const label = (bands: readonly NBoxBand[], style: CSSStyle | undefined) =>
      bands.map((band) => (band.label ? write(band.label, style) : undefined));
    const heightOf = (texts: readonly (OutputText | undefined)[]) =>
      Math.max(0, ...texts.map((text) => text?.getDimensions().h ?? 0));
    // Each gap is added only if there is something to separate. With a title of 16, labels of 12,
    // a title gap of 4 and a component gap of 6, the band takes 16 + 4 + 12 + 6 = 38. Labels alone
    // take 18, and without any text the band is 0.
    const getBandHeight = (title: OutputText | undefined, labels: number) => {
      const titleHeight = title?.getDimensions().h ?? 0;
      return (
        titleHeight + (titleHeight && labels ? titleGap : 0) + labels + (titleHeight || labels ? titleComponentGap : 0)
      );
    };
    const rowTitle = rowsTitle ? write(rowsTitle, rowsTitleStyle) : undefined;
    const columnTitle = columnsTitle ? write(columnsTitle, columnsTitleStyle) : undefined;
    const [rows, columns] = [label(model.rows, rowLabelStyle), label(model.columns, columnLabelStyle)];
    const [rowHeight, columnHeight] = [heightOf(rows), heightOf(columns)];
    const [rowBand, columnBand] = [getBandHeight(rowTitle, rowHeight), getBandHeight(columnTitle, columnHeight)];
    // The band for the rows is to the left of the grid, or to the right if the text runs from
    // right to left. The width shrinks by the band in both cases, but the start moves only in the
    // first.
    const x = bounds.x + componentGap + (this.#isRightToLeft ? 0 : rowBand);
    const width = Math.max(0, bounds.w - 2 * componentGap - rowBand);
    const grid = new Rectangle(
      x,
      bounds.y + componentGap,
      width,
      Math.max(0, bounds.h - 2 * componentGap - columnBand),
    );
    const bottom = grid.y + grid.h;
    // The offset is measured outwards from the edge of the grid at which the row labels stand.
    const getRowLabelX = (offset: number) => (this.#isRightToLeft ? grid.x + grid.w + offset : grid.x - offset);
    // The title lies at the outer end of its band, and the labels next to the grid. In a band of
    // 38 with a title of 16, its center is at 38 - 8 = 30 below the grid.
    if (columnTitle)
      this.#placeText(
        columnTitle,
        grid.w,
        grid.x + grid.w / 2,
        bottom + columnBand - heightOf([columnTitle]) / 2,
        false,
      );
    if (rowTitle)
      this.#placeText(rowTitle, grid.h, getRowLabelX(rowBand - heightOf([rowTitle]) / 2), grid.y + grid.h / 2, true);
    for (const [index, text] of columns.entries()) {
      // If a column is maximized, the labels of the other columns are left out. The same holds for
      // rows below.
      if (!text || (model.maximizedColumn !== undefined && index !== model.maximizedColumn)) continue;
      // A cell of this column tells where the label goes. In a grid of 3 columns whose row 1 is
      // maximized, column 2 uses cell 1 * 3 + 2 = 5.
      const cell = this.#getCellBounds((model.maximizedRow ?? 0) * model.columns.length + index, grid);
      this.#placeText(text, cell.w, cell.x + cell.w / 2, bottom + titleComponentGap + columnHeight / 2, false);
    }
    for (const [index, text] of rows.entries()) {
      if (!text || (model.maximizedRow !== undefined && index !== model.maximizedRow)) continue;
      const cell = this.#getCellBounds(index * model.columns.length + (model.maximizedColumn ?? 0), grid);
      this.#placeText(text, cell.h, getRowLabelX(titleComponentGap + rowHeight / 2), cell.y + cell.h / 2, true);
    }
    return grid;
  }

  /**
   * Expects texts that are aligned to their center, so x and y are the center. For rotated text,
   * the maximum width is the height that is available in the grid. A text that can't be fitted
   * gets no position.
   */
  #placeText(text: OutputText, maxWidth: number, x: number, y: number, isRotated: boolean): void {
    if (!TextUtils.fitText(text, maxWidth, Number.POSITIVE_INFINITY, this.container)) return;
    const angle = (this.#isRightToLeft ? 1 : -1) * (Math.PI / 2);
    // The rotation must come before the translation, so that the text turns around its own center
    // and not around the origin of the container.
    if (isRotated) text.setMatrix(text.getMatrix().rotate(angle).translate(x, y));
    else text.setX(x).setY(y);
  }

  #renderCells(grid: Rectangle): void {
    this.#cells = this.view.model.cells.map((options, index) => {
      const cell = new NBoxCell(this.view, index, options);
      cell.render(this.container, this.#getCellBounds(index, grid), this.#labelHeight);
      return cell;
    });
  }

  #renderContent(grid: Rectangle): NBoxDrawer | undefined {
    // This setting wins over grouping: there are neither bubbles nor a drawer, even if the options
    // name an open group.
    if (this.view.getOptions().cellContent === 'counts') {
      this.#renderCounts(this.#cells);
      return undefined;
    }
    if (!this.view.model.isGrouped) {
      this.#renderNodes();
      return undefined;
    }
    if (this.view.model.isWithinCell) this.#renderBubblesWithin();
    else this.#renderBubblesAcross(grid);
    // Minimized cells get no bubbles of their own within cells, so a count stands for their nodes.
    // The drawer follows last, so that it covers what has been drawn before.
    this.#renderCounts(this.#cells.filter((cell) => cell.isMinimized));
    return this.#renderDrawer(grid);
  }

  /**
   * Reduced cells share one font size for their counts, and all other cells share another one. If a cell has no label,
   * or too little room for its count, all cells of its kind hide their headers.
   */
  #renderCounts(cells: readonly NBoxCell[]): void {
    const { bodyCountLabelStyle: style, labelStyle } = this.view.getStyles().cellDefaults ?? {};
    // Falls back to 0 if the style has no readable font size. Then a count is too small only if
    // its own size is 0.
    const headerFont = Number.parseFloat(labelStyle?.getFontSize() ?? '') || 0;
    const getFontSize = (cell: NBoxCell) => {
      const text = formatWhole(this.view.model.getCount(cell.index));
      return Number.parseFloat(TextUtils.getOptimalFontSize(this.view.getCtx(), text, style, cell.getCountArea()));
    };
    for (const isMinimized of [true, false]) {
      const similarCells = cells.filter((cell) => cell.isMinimized === isMinimized);
      // A count that is no larger than the label of the header is considered too small.
      const isTight = similarCells.some((cell) => !cell.getData().label || getFontSize(cell) <= headerFont);
      if (isTight) for (const cell of similarCells) cell.hideHeader();
      // Measured again, after the headers may have been hidden, because this can change the area
      // for the count. Optimal sizes of 18, 24 and 40 give 18 for all of them, while 40 and 50
      // give the maximum of 32.
      const size = Math.min(LARGEST_COUNT, ...similarCells.map(getFontSize));
      for (const cell of similarCells) cell.renderCount(`${size}px`);
    }
  }

  #renderNodes(): void {
    const { gridGap: gap } = this.view.getLayout();
    const byCell = this.view.model.getNodesByCell();
    const cellsWithNodes = this.#cells.filter((cell) => byCell.has(cell.index));
    // Cells that aren't maximized calculate their layout with this width instead of their own, so
    // that a wider cell doesn't get wider nodes just because of its room.
    const narrowest = Math.min(...cellsWithNodes.map((cell) => cell.getChildArea().w));
    const cellsWithCounts = this.#cells.filter((cell) => cell.isMinimized);
    for (const cell of cellsWithNodes) {
      const indexes = byCell.get(cell.index) ?? [];
      const area = cell.getChildArea();
      const nodes = indexes.flatMap((index) => this.view.model.nodes[index] ?? []);
      const layout = calculateNodeLayout(this.view, nodes, cell.isMaximized ? area.w : narrowest);
      // A row of n nodes has n - 1 gaps, so one gap is added to the width before dividing. With a
      // width of 200, a gap of 4 and nodes of 48, this is floor(204 / 52) = 3.
      const columns = Math.max(0, Math.floor((area.w + gap) / (getNodeWidth(layout) + gap)));
      // A maximized cell can scroll, so its number of rows is unlimited and its nodes don't
      // overflow.
      const rows = cell.isMaximized ? Number.POSITIVE_INFINITY : Math.floor((area.h + gap) / (layout.height + gap));
      const slots = rows * columns;
      const isOverflowing = indexes.length > slots;
      // The check for 0 columns is also needed because an infinite number of rows times 0 is NaN,
      // which never counts as overflowing. A single slot is enough for a single node, but with
      // more nodes it would hold nothing but the button, so the cell shows a count instead.
      if (columns === 0 || rows <= 0 || (isOverflowing && slots <= 1)) {
        cellsWithCounts.push(cell);
        continue;
      }
      // The last slot is reserved for the button. With 6 slots and 10 nodes, 5 nodes are drawn and
      // the button gets position 5.
      const visibleIndexes = isOverflowing ? indexes.slice(0, slots - 1) : indexes;
      // The layout may be based on the narrowest cell, so its columns are replaced by the number
      // that fits into this one.
      this.#placeNodes(visibleIndexes, { ...layout, columns }, area, cell.getChildContainer());
      if (isOverflowing) {
        const button = new NBoxOverflowButton(this.view, cell);
        button.render(cell.getChildContainer(), this.#getSlot(slots - 1, { ...layout, columns }, area));
        this.#overflows.set(cell.index, button);
      }
      cell.getScroller()?.prepareContentPane();
    }
    // Must follow the loop, which adds the cells without enough room for nodes.
    this.#renderCounts(cellsWithCounts);
  }

  /**
   * Positions count from 0 in reading order, row by row. The block of columns is centered in the
   * area, but an incomplete last row isn't centered itself. With a width of 200, 3 columns of 48
   * and a gap of 4, the block starts at (200 - 156 + 4) / 2 = 24. Position 3 is then the first in
   * the second row, at x = 24, or at 24 + 2 * 52 = 128 from right to left.
   */
  #getSlot(position: number, layout: NodeLayout, area: Rectangle): Rectangle {
    const { gridGap: gap } = this.view.getLayout();
    const { columns, height } = layout;
    const width = getNodeWidth(layout);
    const column = this.#isRightToLeft ? columns - 1 - (position % columns) : position % columns;
    const start = area.x + (area.w - columns * (width + gap) + gap) / 2;
    const y = area.y + Math.floor(position / columns) * (height + gap);
    return new Rectangle(start + column * (width + gap), y, width, height);
  }

  #placeNodes(indexes: readonly number[], layout: NodeLayout, area: Rectangle, container: Container): void {
    const { borderRadius } = this.view.getStyles().nodeDefaults ?? {};
    // All nodes of one call have the same size, so they share one clip path, which starts at 0, 0
    // and not at the position of a node.
    const outline = new ClipPath();
    outline.addRect(0, 0, getNodeWidth(layout), layout.height, borderRadius, borderRadius);
    for (const [position, index] of indexes.entries()) {
      const data = this.view.model.nodes[index];
      if (!data) continue;
      const node = new NBoxNode(this.view, data, layout, outline);
      const { x, y } = this.#getSlot(position, layout, area);
      node.render(container, x, y);
      this.#nodes.set(index, node);
    }
  }

  #renderBubblesAcross(grid: Rectangle): void {
    const { model } = this.view;
    // The area of a bubble is proportional to its number of nodes. A grid of 800 by 600 with 200
    // nodes gives sqrt(72000 / 200), about 19, so a group of 25 nodes gets a side of about 95.
    const scale = Math.sqrt((grid.w * grid.h * ACROSS_SHARE) / model.nodes.length);
    // The largest bubbles are drawn first, so that smaller ones lie above them where they overlap.
    const groups = model.groups.toSorted(compareSizes);
    const squares = groups.map((group) => {
      const positions = model.getMembers(group).map((member) => model.getPosition(member));
      const mean = (axis: 0 | 1) => positions.reduce((sum, position) => sum + position[axis], 0) / positions.length;
      const x = this.#isRightToLeft ? 1 - mean(0) : mean(0);
      const side = scale * Math.sqrt(group.members.length);
      // Each bubble starts at the mean position of its members. Positions count upwards from the
      // bottom while y grows downwards, so a mean of 0.25 lies at three quarters of the height.
      return { x: grid.x + x * grid.w, y: grid.y + (1 - mean(1)) * grid.h, side };
    });
    // Bubbles are matched to groups by index, so the squares must come back in the order in which
    // they were passed.
    this.#bubbles = spreadOut(squares, grid).flatMap(({ x, y, side }, index) => {
      const group = groups[index];
      if (!group) return [];
      const bubble = new NBoxCategoryNode(this.view, group, side);
      bubble.render(this.container, x, y, ACROSS_ALPHA);
      return [bubble];
    });
  }

  /** The most crowded cell determines the scale of all bubbles, so that their sizes can be compared. */
  #renderBubblesWithin(): void {
    const { groups } = this.view.model;
    const layouts = this.#cells.flatMap((cell) => {
      const cellGroups = groups.filter((group) => group.cell === cell.index).toSorted(compareSizes);
      const area = cell.getChildArea();
      // Cells without groups or without room must not take part, as their layout would affect the
      // common scale. Minimized cells show a count instead.
      if (cellGroups.length === 0 || cell.isMinimized || area.w <= 0 || area.h <= 0) return [];
      const sized = cellGroups.map(({ id, members }) => ({ id, size: members.length }));
      return [{ cell, cellGroups, area, ...layoutGroups(sized, area.w, area.h) }];
    });
    // Layouts that allow 25 and 60 give a scale of 25. The limit also applies if there are no
    // layouts at all.
    const scale = Math.min(WITHIN_SCALE, ...layouts.map((layout) => layout.scale));
    this.#bubbles = layouts.flatMap(({ cell, cellGroups, area, center, positions }) =>
      cellGroups.map((group) => {
        const { x, y } = positions.get(group.id) ?? center;
        // The gap is taken off the side of each bubble. At a scale of 25, a group of 9 nodes gets
        // 25 * 3 - 3 = 72. The minimum of 1 keeps the side positive at very small scales.
        const side = Math.max(1, scale * Math.sqrt(group.members.length) - WITHIN_GAP);
        const bubble = new NBoxCategoryNode(this.view, group, side);
        // Positions in the layout have no scale yet. Their distance from the center of the layout
        // is scaled and added to the middle of the cell, so the bubbles stay centered even if the
        // common scale is smaller than the cell would allow.
        const [left, top] = [
          area.x + area.w / 2 + scale * (x - center.x),
          area.y + area.h / 2 + scale * (y - center.y),
        ];
        bubble.render(cell.getChildContainer(), left, top);
        return bubble;
      }),
    );
  }

  #renderDrawer(grid: Rectangle): NBoxDrawer | undefined {
    const { _drawer: open } = this.view.getOptions();
    // An id that matches no group, such as one from earlier data, leaves the drawer closed.
    const group = open && this.view.model.groups.find(({ id }) => id === open.id);
    if (!group) return undefined;
    const { gridGap: gap } = this.view.getLayout();
    // Groups that extend across cells belong to no cell, so their drawer covers the whole grid.
    const cell = group.cell === undefined ? undefined : this.#cells[group.cell];
    // The label and the close button of a maximized cell stay visible.
    const availableArea = cell?.isMaximized ? this.#getCellBounds(cell.index, grid) : grid;
    const headerHeight = cell?.isMaximized ? cell.getHeaderSize() : 0;
    const withoutGaps = (extent: number) => Math.max(0, extent - 2 * gap);
    const drawer = new NBoxDrawer(this.view, group);
    // The header moves the top down and reduces the height by the same amount. In a cell 300 high
    // with a header of 30 and a gap of 4, the drawer starts 34 below the top and is 300 - 30 - 8 =
    // 262 high.
    const [x, y] = [availableArea.x + gap, availableArea.y + gap + headerHeight];
    drawer.render(
      this.container,
      new Rectangle(x, y, withoutGaps(availableArea.w), withoutGaps(availableArea.h - headerHeight)),
    );
    const area = drawer.getChildArea();
    const layout = calculateNodeLayout(this.view, this.view.model.getMembers(group), area.w);
    const pane = drawer.getScroller();
    // If not even one column fits, the drawer stays empty. Otherwise all members are placed,
    // without an overflow button, because the pane can scroll.
    if (layout.columns > 0)
      this.#placeNodes(this.view.model.sortNodes(group.members), layout, area, pane.getScrollingPane());
    pane.prepareContentPane();
    return drawer;
  }
}
