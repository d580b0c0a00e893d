import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import type { GridAxis, GridDataSource, GridSort } from '../../providers/gridContract.ts';
import { gridClass } from '../classes.ts';
import { DataGridProviderDataGridDataSource } from '../sources/gridProviderSource.ts';
import { findDrawn } from './active/currentCell.ts';
import { isSet, lookUpIndexes } from './active/findByKeys.ts';
import { type CellRange, isWholeAlong, wholeLines } from './cellRanges.ts';
import { applyRule } from './drawing/drawing.ts';
import type { GridHost } from './host.ts';
import type { SortDirection, SortingPart } from './parts.ts';
import { isVisible } from './scrolling/visibleCells.ts';
import { type GridHeader, headerAxes, indexAxisOf } from './types.ts';
import './sorting.css';

const directions: readonly SortDirection[] = ['ascending', 'descending'];

/** Look of the sort icon for each direction, and the effect of clicking it. */
const icons = {
  none: { className: gridClass.unsortedIcon, glyph: 'arrow_upward', title: 'labelSortAsc' },
  ascending: { className: gridClass.ascendingIcon, glyph: 'arrow_upward', title: 'labelSortDsc' },
  descending: { className: gridClass.descendingIcon, glyph: 'arrow_downward', title: 'labelSortAsc' },
} as const;

interface Sort {
  readonly criterion: GridSort;
  readonly event: Event | undefined;
}

/** Lets the user sort by a row or column, and expand and collapse groups, at the headers. */
export class GridSorting implements SortingPart {
  #sorted: GridSort | undefined;
  /** Next sort, which waits for the one in progress. Only the last request counts. */
  #nextSort: Sort | undefined;
  /** Identifies the sort in progress. */
  #currentRun: object | undefined;
  #stopWaiting: (() => void) | undefined;

  constructor(private readonly host: GridHost) {}

  reset(): void {
    this.#nextSort = undefined;
  }

  abandon(source: GridDataSource | undefined): void {
    // Applications that sort cells themselves may replace the data to do so, and the sort icon has to stay.
    if (source && !(source instanceof DataGridProviderDataGridDataSource)) this.#sorted = undefined;
    this.#nextSort = undefined;
    this.#currentRun = undefined;
    this.#stopWaiting?.();
  }

  addIcons(header: GridHeader): void {
    const { element, metadata, axis, key } = header;
    const expandedState: unknown = Reflect.get(metadata, 'expanded');
    if (expandedState === 'expanded' || expandedState === 'collapsed')
      element.prepend(this.#makeDisclosure(expandedState));
    const direction = directions.find((each) => each === Reflect.get(metadata, 'sortDirection'));
    // During a sort, the data still contains the previous direction.
    if (direction && !this.#currentRun && this.#directionOf(header) !== direction) {
      this.#sorted = { axis: indexAxisOf(axis), key, direction };
      this.updateIcons();
    }
    this.#addIcon(header);
  }

  updateIcons(): void {
    for (const axis of headerAxes) {
      for (const header of this.host.headers.of(axis)) {
        const { element } = header;
        element.querySelector(`.${gridClass.sortIcon}`)?.remove();
        delete element.dataset.sortable;
        delete element.dataset.sortDir;
        this.#addIcon(header);
      }
    }
  }

  toggle(header: GridHeader, event?: Event): void {
    if (!this.#canSort(header)) return;
    const direction = this.#directionOf(header) === 'ascending' ? 'descending' : 'ascending';
    this.sort(header, direction, event);
  }

  directionsOf(header: GridHeader): readonly SortDirection[] {
    const current = this.#directionOf(header);
    return this.#canSort(header) ? directions.filter((direction) => direction !== current) : [];
  }

  sort(header: GridHeader, direction: SortDirection, event?: Event): void {
    const { host } = this;
    // Ends editing first, since the edited row is about to move.
    if (host.parts.editing.cell) {
      void host.parts.editing
        .end(event && { event })
        .then((hasEnded) => hasEnded && this.sort(header, direction, event));
      return;
    }
    const criterion: GridSort = { axis: indexAxisOf(header.axis), key: header.key, direction };
    if (host.source instanceof DataGridProviderDataGridDataSource) {
      this.#showSort(criterion);
      const item = host.parts.blocks.contextOfHeader(header);
      // The application sorts the data of a `DataGridProvider`, and the provider reports when that is done.
      host.emit('sortRequest', event, { direction, item, axis: header.axis });
      return;
    }
    this.#nextSort = { criterion, event };
    if (!this.#currentRun) void this.#runSorts();
  }

  /** Asks the application to expand or collapse a group. The data source reports the result. */
  toggleGroup(header: GridHeader): boolean {
    const { host } = this;
    const icon = header.element.querySelector<HTMLElement>(`.${gridClass.disclosureIcon}`);
    if (!icon) return false;
    const isOpen = icon.classList.contains('kx-expanded');
    const item = host.parts.blocks.contextOfHeader(header);
    icon.replaceWith(this.#makeDisclosure(isOpen ? 'collapsed' : 'expanded'));
    host.emit(isOpen ? 'collapseRequest' : 'expandRequest', null, { item, axis: header.axis });
    return true;
  }

  showGroup(key: unknown, isOpen: boolean): void {
    for (const header of headerAxes.flatMap((axis) => this.host.headers.of(axis))) {
      const icon = equals(header.key, key) && header.element.querySelector(`.${gridClass.disclosureIcon}`);
      if (icon) icon.replaceWith(this.#makeDisclosure(isOpen ? 'expanded' : 'collapsed'));
    }
  }

  async #runSorts(): Promise<void> {
    const run = {};
    this.#currentRun = run;
    for (let next = this.#nextSort; next && run === this.#currentRun; next = this.#nextSort) {
      this.#nextSort = undefined;
      await this.host.tasks.run('processing sort render', () => this.#sortBy(next));
    }
    if (run === this.#currentRun) this.#currentRun = undefined;
  }

  async #sortBy({ criterion, event }: Sort): Promise<void> {
    const { host } = this;
    const { source, parts } = host;
    if (!source) return;
    const previousSort = this.#sorted;
    this.#showSort(criterion);
    const hideLoading = parts.status.showLoading();
    try {
      await new Promise<void>((resolve, reject) => {
        this.#stopWaiting = resolve;
        source.sort(criterion, { success: () => resolve(), error: reject });
      });
      const movedAxis = criterion.axis === 'column' ? 'row' : 'column';
      const activeIndex = await this.#findActiveIndex(movedAxis);
      if (source !== host.source) return;
      parts.resize.reorder(movedAxis);
      const { ranges } = parts.selection;
      const activeKey = this.#activeKeyOn(movedAxis);
      await this.#showSorted(movedAxis, activeIndex);
      host.emit('sort', event, { header: criterion.key, direction: criterion.direction, axis: criterion.axis });
      // The user may have moved to another cell in the meantime, or is still editing it.
      const isSame = equals(activeKey, this.#activeKeyOn(movedAxis)) && !parts.viewport.isRefreshing;
      if (isSame) await this.#restoreActiveItem(movedAxis, ranges, event);
    } catch (reason) {
      Logger.error('Failed to sort a grid:', reason);
      this.#sorted = previousSort;
      this.updateIcons();
    } finally {
      hideLoading();
    }
  }

  /**
   * Scrolls to the new position of the active cell or header. If there is none, scrolls to the beginning. Doesn't
   * scroll if the target is already visible.
   */
  async #showSorted(movedAxis: GridAxis, activeIndex: number | undefined): Promise<void> {
    const { windows, parts } = this.host;
    const { viewport } = parts;
    // While the user is editing, the rows stay where they are.
    if (parts.editing.cell) {
      await viewport.reload({ canWait: true, isRefresh: true });
      return;
    }
    const index = activeIndex ?? 0;
    const staysInPlace = isVisible(this.host, movedAxis, index) || !viewport.isVirtual;
    // Otherwise, the row that takes its old position would look active.
    if (activeIndex !== undefined) parts.active.moveTo(movedAxis, activeIndex);
    await viewport.reload({ canWait: true, isRefresh: true, ...(!staysInPlace && { [movedAxis]: index }) });
    if (viewport.isRefreshing) return;
    if (activeIndex !== undefined && windows[movedAxis].has(activeIndex))
      await viewport.reveal({ row: -1, column: -1, [movedAxis]: activeIndex });
    viewport.updatePosition();
  }

  #activeKeyOn(axis: GridAxis): unknown {
    const current = this.host.read('currentCell');
    const isAlong = current?.type === 'header' && indexAxisOf(current.axis) === axis;
    return current?.type === 'cell' ? current.keys?.[axis] : isAlong ? current.key : undefined;
  }

  async #findActiveIndex(axis: GridAxis): Promise<number | undefined> {
    const key = this.#activeKeyOn(axis);
    if (!isSet(key)) return undefined;
    const found = await lookUpIndexes(this.host, { row: null, column: null, [axis]: key });
    // The user may have moved to another cell in the meantime.
    return equals(key, this.#activeKeyOn(axis)) ? found?.[axis] : await this.#findActiveIndex(axis);
  }

  /**
   * Keeps the same cell or header active at its new position, if it's drawn there. Deselects all other rows or columns,
   * since the selected ranges would now contain different ones.
   */
  async #restoreActiveItem(
    movedAxis: GridAxis,
    previousRanges: readonly CellRange[],
    event: Event | undefined,
  ): Promise<void> {
    const { host } = this;
    const { active, selection } = host.parts;
    const { current } = active;
    const unaffectedRanges = previousRanges.filter((range) => isWholeAlong(range, movedAxis));
    const wasSelected = unaffectedRanges.length < previousRanges.length;
    const isMoved = current?.type === 'cell' || (current?.type === 'header' && indexAxisOf(current.axis) === movedAxis);
    if (!isMoved) {
      selection.set(unaffectedRanges, event);
      return;
    }
    const reported = host.read('currentCell');
    const place = reported ? findDrawn(host, reported) : undefined;
    if (place && equals(active.current, place)) active.reportMove(event);
    else if (place) await active.activate(place, { ...(event && { event }), isStill: true });
    // A listener may have objected, and the old place now belongs to another row.
    if (!place || !equals(active.current, place)) {
      active.clear();
      selection.clear(event);
    } else if (wasSelected && place.type === 'cell') selection.select(place, event && { event });
    else if (wasSelected && place.type === 'header') {
      selection.set([wholeLines(movedAxis, place.index, place.index)], event);
    }
  }

  #showSort(criterion: GridSort): void {
    const { key, direction } = criterion;
    this.#sorted = criterion;
    this.updateIcons();
    const text = direction === 'ascending' ? 'accessibleSortAscending' : 'accessibleSortDescending';
    this.host.parts.texts.announce(text, { id: String(key) });
  }

  #addIcon(header: GridHeader): void {
    const { element } = header;
    if (!this.#canSort(header)) return;
    const direction = this.#directionOf(header);
    const { className, glyph, title } = icons[direction ?? 'none'];
    const icon = document.createElement('span');
    icon.className = `${gridClass.sortIcon} vkm-icon ${className}`;
    icon.title = this.host.translate(title);
    icon.textContent = glyph;
    element.dataset.sortable = 'true';
    if (direction) {
      // Only headers in table rows may have "aria-sort", so the icon describes the direction.
      const text = direction === 'ascending' ? 'accessibleSortAscending' : 'accessibleSortDescending';
      icon.role = 'img';
      icon.ariaLabel = this.host.translate(text, { id: element.textContent.trim() });
      element.dataset.sortDir = direction;
    } else icon.ariaHidden = 'true';
    element.append(icon);
  }

  #canSort({ axis, level, depth, element, index, key, data }: GridHeader): boolean {
    const { headers, read } = this.host;
    const isInnermost = level + depth >= headers.levelCount(axis);
    const rule = read('header')?.[axis]?.sortable;
    const context = () => ({ axis, index, level, key, data, parentElement: element });
    return isInnermost && applyRule(rule, context) === 'enable';
  }

  #directionOf({ axis, key }: GridHeader): SortDirection | undefined {
    const { axis: sortedAxis, key: sortedKey, direction } = this.#sorted ?? {};
    return sortedAxis === indexAxisOf(axis) && equals(sortedKey, key) ? direction : undefined;
  }

  #makeDisclosure(state: 'expanded' | 'collapsed'): HTMLElement {
    const icon = document.createElement('span');
    icon.className = `${gridClass.disclosureIcon} vkm-icon kx-${state}`;
    icon.textContent = state === 'expanded' ? 'chevron_down' : 'chevron_right';
    icon.role = 'button';
    icon.ariaLabel = this.host.translate(state === 'expanded' ? 'collapsedText' : 'expandedText');
    icon.title = icon.ariaLabel;
    return icon;
  }
}
