import { Logger } from '../../kernel/logger.ts';
import type { GridSort } from '../../providers/older/gridContract.ts';
import { gridClass } from '../classes.ts';
import { applyRule } from './drawing.ts';
import type { GridHost } from './host.ts';
import type { SortingPart } from './parts.ts';
import { type GridHeader, indexAxisOf } from './types.ts';

const iconClasses = {
  none: gridClass.unsortedIcon,
  ascending: gridClass.ascendingIcon,
  descending: gridClass.descendingIcon,
} as const;

const glyphs = { none: 'arrow_upward', ascending: 'arrow_upward', descending: 'arrow_downward' } as const;

/** Sorts by a row or column, and opens and closes groups, at the headers. */
export class GridSorting implements SortingPart {
  #sorted: GridSort | undefined;
  /** A sort that waits for the one under way. Of several, only the last one counts. */
  #next: { readonly criterion: GridSort; readonly event: Event | undefined } | undefined;
  #isSorting = false;

  constructor(private readonly host: GridHost) {}

  reset(): void {
    this.#next = undefined;
  }

  decorate(header: GridHeader): void {
    const { element, metadata } = header;
    const isOpen: unknown = Reflect.get(metadata, 'expanded');
    if (isOpen === 'expanded' || isOpen === 'collapsed') element.prepend(this.#makeDisclosure(isOpen));
    if (!this.#canSort(header)) return;
    const direction = this.#directionOf(header);
    const icon = document.createElement('span');
    icon.className = `${gridClass.sortIcon} vkm-icon ${iconClasses[direction ?? 'none']}`;
    icon.ariaHidden = 'true';
    icon.textContent = glyphs[direction ?? 'none'];
    element.append(icon);
    element.dataset.sortable = 'true';
    element.ariaSort = direction ?? 'none';
  }

  toggle(header: GridHeader, event?: Event): void {
    if (!this.#canSort(header)) return;
    const direction = this.#directionOf(header) === 'ascending' ? 'descending' : 'ascending';
    this.sort(header, direction, event);
  }

  sort(header: GridHeader, direction: GridSort['direction'], event?: Event): void {
    const criterion: GridSort = { axis: indexAxisOf(header.axis), key: header.key, direction };
    if (!this.host.tell('sortRequest', event, { direction, item: header.element, axis: header.axis })) return;
    this.#next = { criterion, event };
    void this.#work();
  }

  /** The page opens or closes the group, and its data tell. */
  toggleGroup(header: GridHeader): boolean {
    const isOpen: unknown = Reflect.get(header.metadata, 'expanded');
    if (isOpen !== 'expanded' && isOpen !== 'collapsed') return false;
    const type = isOpen === 'expanded' ? 'collapseRequest' : 'expandRequest';
    this.host.tell(type, null, { item: header.element, axis: header.axis });
    return true;
  }

  async #work(): Promise<void> {
    if (this.#isSorting) return;
    this.#isSorting = true;
    const { host } = this;
    for (let next = this.#next; next; next = this.#next) {
      this.#next = undefined;
      const { criterion, event } = next;
      host.tell('sort', event, { header: criterion.key, direction: criterion.direction, axis: criterion.axis });
      try {
        await host.tasks.during('processing sort render', () => this.#apply(criterion));
        this.#sorted = criterion;
        await host.parts.viewport.start();
      } catch (reason) {
        Logger.error('A grid could not be sorted:', reason);
      }
    }
    this.#isSorting = false;
  }

  #apply(criterion: GridSort): Promise<void> {
    return new Promise((resolve, reject) => {
      this.host.source?.sort(criterion, { success: () => resolve(), error: reject });
    });
  }

  #canSort({ axis, level, depth, element, index, key, data }: GridHeader): boolean {
    const { headers, read } = this.host;
    const isInnermost = level + depth >= headers.levelCount(axis);
    const rule = read('header')?.[axis]?.sortable;
    const context = () => ({ axis, index, level, key, data, parentElement: element });
    return isInnermost && applyRule(rule, context) === 'enable';
  }

  #directionOf({ axis, key, metadata }: GridHeader): GridSort['direction'] | undefined {
    const own: unknown = Reflect.get(metadata, 'sortDirection');
    if (own === 'ascending' || own === 'descending') return own;
    const { axis: sortedAxis, key: sortedKey, direction } = this.#sorted ?? {};
    return sortedAxis === indexAxisOf(axis) && sortedKey === key ? direction : undefined;
  }

  #makeDisclosure(state: 'expanded' | 'collapsed'): HTMLElement {
    const icon = document.createElement('span');
    icon.className = `${gridClass.disclosureIcon} vkm-icon kx-${state}`;
    icon.textContent = state === 'expanded' ? 'expand_more' : 'chevron_right';
    icon.role = 'button';
    icon.ariaLabel = this.host.translate(state === 'expanded' ? 'collapsedText' : 'expandedText');
    return icon;
  }
}
