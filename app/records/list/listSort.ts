import { computed, observable } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { say } from '../../i18n/list.ts';
import { isValues } from '../../templates/record.ts';

export type SortDirection = 'ascending' | 'descending';

/** An order as requests name it. */
export interface Sort {
  readonly attribute: string;
  readonly direction: SortDirection;
}

export interface SortChoice {
  readonly name: string;
  readonly label: string;
}

/** What matches a searched text best comes first. */
export const byRelevance: Sort = { attribute: '_score', direction: 'descending' };

/** The orders that a list offers, and the one in force. */
export class ListSort {
  readonly selectedSortDetails = observable<(SortChoice & { readonly direction: SortDirection }) | undefined>(
    undefined,
  );

  readonly #offered = observable<readonly SortChoice[]>([]);

  /** Relevance is an order only while a text is searched, so it is a choice only while it is in force. */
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

  /** The order in force, from its other end. */
  get reversed(): Sort | undefined {
    const selected = this.selectedSortDetails.peek();
    return (
      selected && {
        attribute: selected.name,
        direction: selected.direction === 'ascending' ? 'descending' : 'ascending',
      }
    );
  }

  /** The first entry of an order as an answer or a saved search tells it. */
  read(told: unknown): Sort | undefined {
    const [first]: readonly unknown[] = Array.isArray(told) ? told : [];
    const name = isValues(first) && (first.name ?? first.attribute);
    if (!isValues(first) || typeof name !== 'string' || name === '') return undefined;
    return {
      attribute: this.type.resource === 'contacts' && name === 'PartyName' ? 'ContactName' : name,
      direction: first.direction === 'descending' ? 'descending' : 'ascending',
    };
  }

  /** Puts an order in force, also one that the cards do not show. */
  select(sort: Sort | undefined): void {
    this.selectedSortDetails.value = sort && { ...this.#choiceFor(sort.attribute), direction: sort.direction };
  }

  /** A saved search may name its order as only the search service does. Such a one is offered once an answer has it. */
  offer(sort: Sort | undefined): void {
    if (sort && this.type.getAttribute(sort.attribute)) this.#choiceFor(sort.attribute);
  }

  #choiceFor(name: string): SortChoice {
    if (name === byRelevance.attribute) return { name, label: say('list.BEST_MATCH') };
    const known = this.#offered.peek().find((choice) => choice.name === name);
    const choice = known ?? { name, label: this.type.getAttribute(name)?.label || name };
    if (!known) this.#offered.value = [...this.#offered.peek(), choice];
    return choice;
  }
}
