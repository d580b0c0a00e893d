import { computed, observable } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { say } from '../../i18n/list.ts';
import { isValues } from '../../templates/record.ts';

export type SortDirection = 'ascending' | 'descending';

/** Sort order, as used in requests. */
export interface Sort {
  readonly attribute: string;
  readonly direction: SortDirection;
}

export interface SortChoice {
  readonly name: string;
  readonly label: string;
}

/** Lists the best matches for the search text first. */
export const byRelevance: Sort = { attribute: '_score', direction: 'descending' };

/**
 * Lists open tasks, deals and leads and coming appointments first, the earliest at the top, and then the latest of the
 * others.
 */
export const currentFirst: Sort = { attribute: '_current', direction: 'descending' };

/** The sort orders that a list offers, and the selected one. */
export class ListSort {
  readonly selectedSortDetails = observable<(SortChoice & { readonly direction: SortDirection }) | undefined>(
    undefined,
  );

  readonly #offered = observable<readonly SortChoice[]>([]);

  /** Sorting by relevance only makes sense for a search text, so it's only offered while it's selected. */
  readonly sortAttributes = computed(() => {
    const selected = this.selectedSortDetails.value;
    return selected?.name === byRelevance.attribute ? [selected, ...this.#offered.value] : this.#offered.value;
  });

  constructor(
    private readonly type: Pick<model.TypeDefinition, 'resource' | 'getAttribute'>,
    offered: readonly SortChoice[],
  ) {
    this.#offered.value = offered.map(({ name, label }) => ({ name, label }));
  }

  /** The selected order in the opposite direction. */
  get reversed(): Sort | undefined {
    const selected = this.selectedSortDetails.peek();
    return (
      selected && {
        attribute: selected.name,
        direction: selected.direction === 'ascending' ? 'descending' : 'ascending',
      }
    );
  }

  /** Returns the first sort order in an answer or a saved search. */
  read(value: unknown): Sort | undefined {
    const [first]: readonly unknown[] = Array.isArray(value) ? value : [];
    const name = isValues(first) && (first.name ?? first.attribute);
    if (!isValues(first) || typeof name !== 'string' || name === '') return undefined;
    return {
      attribute: this.type.resource === 'contacts' && name === 'PartyName' ? 'ContactName' : name,
      // The definition writes "desc".
      direction: String(first.direction).startsWith('desc') ? 'descending' : 'ascending',
    };
  }

  isDate(name: string): boolean {
    return ['date', 'datetime'].includes(this.type.getAttribute(name)?.type ?? '');
  }

  /** Selects a sort order, even if the cards don't show its attribute. */
  select(sort: Sort | undefined): void {
    this.selectedSortDetails.value = sort && { ...this.#findOrAddChoice(sort.attribute), direction: sort.direction };
  }

  /**
   * Offers the sort order of a saved search, unless only the search service knows its attribute. Such an order is
   * offered as soon as an answer contains it.
   */
  offer(sort: Sort | undefined): void {
    if (sort && this.type.getAttribute(sort.attribute)) this.#findOrAddChoice(sort.attribute);
  }

  #findOrAddChoice(name: string): SortChoice {
    if (name === byRelevance.attribute) return { name, label: say('list.BEST_MATCH') };
    const existing = this.#offered.peek().find((choice) => choice.name === name);
    const label =
      name === currentFirst.attribute ? say('list.CURRENT_FIRST') : this.type.getAttribute(name)?.label || name;
    const choice = existing ?? { name, label };
    if (!existing) this.#offered.value = [...this.#offered.peek(), choice];
    return choice;
  }
}
