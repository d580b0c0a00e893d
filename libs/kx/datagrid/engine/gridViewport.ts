/*
 * Turns a scroll position into requests for blocks and draws the answers one after the other.
 * `scrollTo` and the scroll event set `#top` and `#left`, then call `fill`, whose loop asks
 * `#next` for a block, has `#load` fetch it and `#take` draw it, until nothing is missing. Since a
 * fetch leaves time for changes, `#run` tells answers from before a start and `#revision` those
 * from before a change of the data. `start` begins from nothing and `reload` renews what is drawn.
 * As long as the view is 0 high or wide, `fill` fetches nothing.
 */
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { Logger } from '../../kernel/logger.ts';
import type { GridAxis, GridPlace } from '../../providers/older/gridContract.ts';
import type { HeaderAxis } from '../contexts.ts';
import type { GridScrollPosition } from '../options.ts';
import { type Block, fetchBlock } from './fetches.ts';
import type { GridBlocks } from './gridBlocks.ts';
import type { GridHost } from './host.ts';
import type { ViewportPart } from './parts.ts';
import { ScrollScale } from './scrollScale.ts';
import { findKept, findMissing, isStillWanted, type Sights, type Wanted, wantAnew } from './wantedBlocks.ts';

const isSet = <Value>(value: Value | null | undefined): value is Value => value !== null && value !== undefined;

/** How many answers may be too old in a row before one is shown all the same, until the next comes. */
const mostMissed = 3;

/** Shows the part of the data that the user scrolls to, and has it fetched. */
export class GridViewport implements ViewportPart {
  readonly #scales = { row: new ScrollScale(), column: new ScrollScale() };
  #top = 0;
  #left = 0;
  /** What the user sees of the cells at once. */
  #view = { row: 0, column: 0 };
  /** Axes on which fetching on has failed. */
  readonly #stopped = { row: false, column: false };
  /**
   * The promise of the running loop, shared by all callers of `fill`; undefined while none is
   * running.
   */
  #filling: Promise<void> | undefined;
  #isDue = false;
  /** Set while what is drawn is out of date. */
  #renewal: { readonly row?: number } | undefined;
  /** Changes with each start, after which former answers count no more. */
  #run = {};
  #isStarting = false;
  /** Changes with the data: answers that are still on their way may be from before. */
  #revision = {};
  /** How many answers in a row were too old. */
  #missed = 0;
  #frame = 0;
  /** Where the grid scrolled by itself. */
  #own: { readonly top: number; readonly left: number } | undefined;

  constructor(
    private readonly host: GridHost,
    private readonly blocks: GridBlocks,
  ) {}

  get top(): number {
    return this.#top;
  }

  get left(): number {
    return this.#left;
  }

  get width(): number {
    return this.#view.column;
  }

  get height(): number {
    return this.#view.row;
  }

  get isVirtual(): boolean {
    return this.host.read('scrollPolicy') === 'scroll';
  }

  attach(ended: AbortSignal): void {
    const { databody } = this.host.frame;
    databody.addEventListener('scroll', (event) => this.#follow(event), { passive: true, signal: ended });
    ended.addEventListener('abort', () => cancelAnimationFrame(this.#frame));
  }

  async start(): Promise<void> {
    const { host } = this;
    const run = {};
    this.#run = run;
    this.#filling = undefined;
    this.#renewal = undefined;
    this.#allowFetching();
    this.blocks.clear();
    const { source } = host;
    for (const axis of ['row', 'column'] as const) {
      const window = host.windows[axis];
      window.jump(0);
      window.isGuessed = true;
      window.isGrowing = !this.isVirtual;
      window.count = source?.getCount(axis) ?? 0;
    }
    this.#top = 0;
    this.#left = 0;
    host.parts.status.showEmpty(source === undefined);
    this.resize();
    if (!source) return;
    const start = this.isVirtual ? this.#startOf(host.read('scrollPosition')) : { row: 0, column: 0 };
    this.#isStarting = true;
    await this.#load(wantAnew(this.#sights, start));
    // A newer start has replaced this one, and this answer must not move the view.
    if (run !== this.#run) return;
    this.#isStarting = false;
    // The browser may still stand where the user was before.
    this.scrollTo({ top: host.windows.row.placeOf(start.row), left: host.windows.column.placeOf(start.column) });
    await this.fill();
  }

  fill(): Promise<void> {
    // Set even if a loop is running, because that one may already have looked for missing blocks
    // with the former position.
    this.#isDue = true;
    this.#filling ??= this.#fill(this.#run);
    return this.#filling;
  }

  refill(): Promise<void> {
    this.#revision = {};
    return this.fill();
  }

  async reload(from: { readonly row?: number } = {}): Promise<void> {
    const { row, column } = this.host.windows;
    const isEmpty = row.length === 0 || column.length === 0;
    this.#revision = {};
    // A row from an earlier reload that is still waiting stays unless `from` brings its own.
    if (!isEmpty) this.#renewal = { ...this.#renewal, ...from };
    // With nothing drawn there is nothing to renew. If a start is under way, the new revision is
    // enough: `#load` shows the first answer and then has it fetched again.
    if (!isEmpty) await this.fill();
    else if (!this.#isStarting) await this.start();
  }

  scrollTo({ left = this.#left, top = this.#top }: { readonly left?: number; readonly top?: number }): void {
    const { frame, windows } = this.host;
    const [width, height] = [this.width, this.height];
    // With a total of 1000 and a view of 300, 900 becomes 700; if the total is 200, every place
    // becomes 0.
    const limit = (place: number, total: number, view: number) => Math.max(0, Math.min(place, total - view));
    this.#top = limit(top, windows.row.total, height);
    this.#left = limit(left, windows.column.total, width);
    // Browsers count `scrollLeft` downwards from 0 in right-to-left content, while `#left` counts
    // upwards from the start.
    const sign = getReadingDirection() === 'rtl' ? -1 : 1;
    const to = {
      top: this.#scales.row.seek(this.#top, windows.row.total, height),
      left: this.#scales.column.seek(this.#left, windows.column.total, width) * sign,
    };
    this.#own = to;
    frame.databody.scrollTo({ ...to, behavior: 'instant' });
    this.#placeLayers();
    void this.fill();
  }

  async reveal({ row, column }: GridPlace<number>): Promise<void> {
    const { windows } = this.host;
    // Moves only as far as needed. With a view of 300 from 100, a row of 40 at 380 ends at 420, so
    // the result is 120. A row of 500 there is larger than the view and gives 380, its start.
    const near = (place: number, size: number, from: number, view: number) => {
      if (place < from) return place;
      return place + size > from + view ? Math.min(place, place + size - view) : from;
    };
    // Places far off are estimates, which get better on the way.
    for (let tries = 0; tries < 5; tries++) {
      // A negative index leaves that axis where it is.
      const top = row < 0 ? this.#top : near(windows.row.placeOf(row), windows.row.sizeOf(row), this.#top, this.height);
      const left =
        column < 0
          ? this.#left
          : near(windows.column.placeOf(column), windows.column.sizeOf(column), this.#left, this.width);
      const isThere = Math.abs(top - this.#top) < 1 && Math.abs(left - this.#left) < 1;
      if (!isThere) this.scrollTo({ top, left });
      await this.fill();
      const isDrawn = (row < 0 || windows.row.has(row)) && (column < 0 || windows.column.has(column));
      // Done only if the place has held since the last try and the cell is drawn; a fetch may have
      // replaced estimated sizes and so moved the place.
      if (isThere && isDrawn) return;
    }
  }

  resize(): void {
    // The frame needs its header sizes first, because the headers are measured below.
    this.#layOut();
    const { databody, headers } = this.host.frame;
    this.#view = {
      row: Math.max(
        0,
        databody.clientHeight - headers.column.element.offsetHeight - headers.columnEnd.element.offsetHeight,
      ),
      column: Math.max(0, databody.clientWidth - headers.row.element.offsetWidth - headers.rowEnd.element.offsetWidth),
    };
  }

  #startOf(position: GridScrollPosition | null): GridPlace<number> {
    const { windows } = this.host;
    // An index goes before a place. A place of 500 with an average size of 32 gives 15.6, so index
    // 16.
    const at = (index: number | null | undefined, place: number | null | undefined, axis: GridAxis) =>
      index ?? (isSet(place) ? Math.round(place / windows[axis].average) : 0);
    return {
      row: Math.max(0, at(position?.rowIndex, position?.y, 'row')),
      column: Math.max(0, at(position?.columnIndex, position?.x, 'column')),
    };
  }

  #follow(event: Event): void {
    const { databody } = this.host.frame;
    const { windows, tell } = this.host;
    const { row, column } = this.#scales;
    const position = { top: databody.scrollTop, left: Math.abs(databody.scrollLeft) };
    const own = this.#own;
    this.#own = undefined;
    // Browsers may round scroll positions, so a difference below 1 counts as the same. `#top` and
    // `#left` then keep their exact values instead of the rounded ones.
    const isOwn = own && Math.abs(own.top - position.top) < 1 && Math.abs(Math.abs(own.left) - position.left) < 1;
    if (!isOwn) {
      const before = [row.ahead, column.ahead];
      this.#top = row.follow(position.top, windows.row.total, this.height);
      this.#left = column.follow(position.left, windows.column.total, this.width);
      if (before[0] !== row.ahead || before[1] !== column.ahead) this.#placeLayers();
    }
    // Several events before the next frame give one report and one `fill`.
    this.#frame ||= requestAnimationFrame(() => {
      this.#frame = 0;
      tell('scroll', null, { scrollX: this.#left, scrollY: this.#top });
      void this.fill().then(() => this.#tellPosition(event));
    });
  }

  #tellPosition(event: Event): void {
    const { windows, cells, write } = this.host;
    const [rowIndex, columnIndex] = [windows.row.indexAt(this.#top), windows.column.indexAt(this.#left)];
    const { keys } = cells.at(rowIndex, columnIndex) ?? {};
    const scrollPosition = {
      x: this.#left,
      y: this.#top,
      rowIndex,
      columnIndex,
      ...(keys && { rowKey: keys.row, columnKey: keys.column }),
      offsetX: this.#left - windows.column.placeOf(columnIndex),
      offsetY: this.#top - windows.row.placeOf(rowIndex),
    };
    write({ scrollPosition }, { event });
  }

  async #fill(run: object): Promise<void> {
    // So that `#filling` is set before this can end.
    await undefined;
    try {
      let isChanged = false;
      while (this.#isDue && run === this.#run) {
        this.#isDue = false;
        for (let next = this.#next(); next && run === this.#run; next = this.#next()) {
          // After a failure or a refusal to leave the edited cell, going on would ask for the same
          // block at once.
          if (!(await this.#load(next))) return;
          isChanged = true;
        }
      }
      if (isChanged && run === this.#run) this.#trim();
    } finally {
      // After a new start, `#filling` belongs to the new loop and must stay.
      if (run === this.#run) this.#filling = undefined;
    }
  }

  get #sights(): Sights {
    const { windows } = this.host;
    const sightOf = (axis: GridAxis, from: number) => ({
      window: windows[axis],
      from,
      length: this.#view[axis],
      limit: this.#limitOf(axis),
      isStopped: this.#stopped[axis],
    });
    return { row: sightOf('row', this.#top), column: sightOf('column', this.#left) };
  }

  /** The next block that is missing or out of date. */
  #next(): Wanted | undefined {
    // A grid that is hidden, or has left the page, would ask for ever.
    if (this.#view.row === 0 || this.#view.column === 0) return undefined;
    // Renewing goes before missing blocks, which would otherwise be joined to outdated ones.
    const renewal = this.#renewal;
    return renewal ? wantAnew(this.#sights, renewal) : findMissing(this.#sights, this.isVirtual);
  }

  /** How many rows or columns may be fetched, as far as it is known. */
  #limitOf(axis: GridAxis): number {
    const { windows, read, source } = this.host;
    const { maxRowCount, maxColumnCount } = read('scrollPolicyOptions') ?? {};
    const most = axis === 'row' ? maxRowCount : maxColumnCount;
    // The application's maximum counts only without virtual scrolling, and 0 or less means none.
    const limit = !this.isVirtual && most && most > 0 ? most : Number.POSITIVE_INFINITY;
    const { count } = windows[axis];
    // With a maximum of 500, a known count of 200 gives 200, while an estimate of 200 gives 500.
    // Negative counts stand for unknown ones.
    const isKnown = count >= 0 && source?.getCountPrecision(axis) !== 'estimate';
    return isKnown ? Math.min(limit, count) : limit;
  }

  /** Returns false when there is nothing to go on with. */
  async #load(wanted: Wanted): Promise<boolean> {
    const { source, tasks, parts, windows } = this.host;
    if (!source) return false;
    // These three are read before waiting, so that the answer is judged by the state in which it
    // was asked for.
    const run = this.#run;
    const renewal = this.#renewal;
    const revision = this.#revision;
    const hideLoading = parts.status.showLoading();
    const end = tasks.begin('fetching cells');
    try {
      if (wanted.side === 'all' && !(await this.#leaveEditedCell())) return false;
      const block = await fetchBlock(source, wanted);
      if (run !== this.#run) return false;
      const isFirst = windows.row.length === 0 || windows.column.length === 0;
      const isOutdated = revision !== this.#revision;
      // Once something is drawn, three outdated answers in a row are dropped and asked for again;
      // the fourth is drawn. The count goes back to 0 only with an answer that is up to date, so
      // further outdated ones are drawn too.
      this.#missed = isOutdated ? this.#missed + 1 : 0;
      // Data that never stand still would otherwise never show.
      if (isOutdated && !isFirst && this.#missed <= mostMissed) return true;
      // The user may have scrolled on during the fetch. Returning true lets the loop look for what
      // is missing now.
      if (!(isFirst || renewal || isStillWanted(wanted, this.#sights))) return true;
      this.#take(block, wanted);
      // What has just been drawn is out of date, so `#next` asks for it again, without a row to
      // jump to.
      if (isOutdated) this.#renewal = {};
      return true;
    } catch (reason) {
      if (run !== this.#run) return false;
      Logger.error('The cells of a grid could not be loaded:', reason);
      // Fetching on stops for this axis until a retry, a start or a block for the whole view
      // allows it again.
      if (wanted.side === 'rowsAfter') this.#stopped.row = true;
      if (wanted.side === 'columnsAfter') this.#stopped.column = true;
      parts.status.showFailure(() => {
        this.#allowFetching();
        void (windows.row.length === 0 ? this.start() : this.fill());
      });
      return false;
    } finally {
      hideLoading();
      end();
    }
  }

  #allowFetching(): void {
    this.#stopped.row = false;
    this.#stopped.column = false;
  }

  /** What the user is writing must not vanish with the cell. Returns false when they have to stay there. */
  async #leaveEditedCell(): Promise<boolean> {
    const { editing } = this.host.parts;
    const { cell } = editing;
    if (!cell || (await editing.end())) return true;
    const { windows } = this.host;
    this.scrollTo({ top: windows.row.placeOf(cell.row), left: windows.column.placeOf(cell.column) });
    return false;
  }

  /**
   * Draws a block and brings what depends on it up to date: counts and ends first, then sizes,
   * then the position, which needs the new totals.
   */
  #take(block: Block, wanted: Wanted): void {
    const { source, windows, parts } = this.host;
    const { side, at } = wanted;
    const isEmpty = (axis: GridAxis) => block.cells.getCount(axis) === 0;
    // Asking again would give the same answer, for ever.
    if ((side === 'rowsBefore' && isEmpty('row')) || (side === 'columnsBefore' && isEmpty('column'))) {
      // Thrown before anything is changed, so `#load` can report it and offer another try.
      throw new RangeError('A source has nothing where its data go on');
    }
    // Left in place, it would have `#next` renew the view again and again.
    const renewal = this.#renewal;
    this.#renewal = undefined;
    if (side === 'all') this.#allowFetching();
    for (const axis of ['row', 'column'] as const) windows[axis].count = source?.getCount(axis) ?? -1;
    const moved = this.blocks.draw(block, side, at);
    this.#findEnd('row', block, wanted);
    this.#findEnd('column', block, wanted);
    // Only now can the view change: headers get their size with the first block, and bars come when it overflows.
    if (side === 'all' || !this.isVirtual) this.resize();
    else this.#layOut();
    // Content that changed above the view moves the position too: at 1000 with `moved.row` 40, the
    // view goes to 1040 and shows the same rows. A renewal with a row goes to that row instead.
    const top = renewal?.row === undefined ? this.#top + moved.row : windows.row.placeOf(renewal.row);
    const left = this.#left + moved.column;
    // The content may have shrunk: with a total of 900 and a view of 300, a top of 700 lies beyond
    // 600, and `scrollTo` limits it.
    const isBeyond = top > windows.row.total - this.height || left > windows.column.total - this.width;
    if (top !== this.#top || left !== this.#left || isBeyond) this.scrollTo({ top, left });
    parts.status.showEmpty(windows.row.length === 0 || windows.column.length === 0);
    parts.active.show();
    parts.texts.summarize();
  }

  #findEnd(axis: GridAxis, { cells, headers }: Block, { rows, columns, side }: Wanted): void {
    const isExtended = side === 'all' || side === (axis === 'row' ? 'rowsAfter' : 'columnsAfter');
    if (!isExtended) return;
    const window = this.host.windows[axis];
    const asked = (axis === 'row' ? rows : columns).count;
    const got = Math.max(cells.getCount(axis), headers[axis]?.start?.getCount() ?? 0);
    // If 50 were asked for and 20 came, the axis is at its end only if no limit is known; with a
    // limit of 200 and an end of 70, fetching goes on.
    const limit = this.#limitOf(axis);
    // A server may send less at once than it was asked for, so a known count has the last word.
    window.isAtEnd = got === 0 || window.end >= limit || (got < asked && !Number.isFinite(limit));
  }

  #trim(): void {
    const { parts, windows } = this.host;
    if (!this.isVirtual) return;
    const { row, column } = this.#sights;
    const [rows, columns] = [findKept('row', row), findKept('column', column)];
    const { cell } = parts.editing;
    const isInside = (index: number, { first, end }: typeof rows) => index >= first && index < end;
    // Nothing is dropped as long as that would remove the cell being edited.
    if (cell && !(isInside(cell.row, rows) && isInside(cell.column, columns))) return;
    const count = rows.end - rows.first + columns.end - columns.first;
    if (count < windows.row.length + windows.column.length) this.blocks.keepOnly(rows, columns);
  }

  /** Gives the frame the sizes of what is in it. */
  #layOut(): void {
    const { frame, windows } = this.host;
    const sizeOf = (axis: HeaderAxis) => this.blocks.levelSizes(axis).reduce((sum, size) => sum + size, 0);
    frame.resize({
      headers: {
        row: sizeOf('row'),
        column: sizeOf('column'),
        rowEnd: sizeOf('rowEnd'),
        columnEnd: sizeOf('columnEnd'),
      },
      width: this.#scales.column.wayOf(windows.column.total),
      height: this.#scales.row.wayOf(windows.row.total),
    });
    this.#placeLayers();
  }

  /** Layers stand where their data are, less how far these are ahead of the browser. */
  #placeLayers(): void {
    // With an origin of 5000 and a scale that is 4000 ahead, the layer stands at 1000.
    const { origin } = this.blocks;
    this.host.frame.moveLayers(origin.row - this.#scales.row.ahead, origin.column - this.#scales.column.ahead);
  }
}
