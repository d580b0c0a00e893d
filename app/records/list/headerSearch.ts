import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import type { SearchActionDetail } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';

/** The search of a list in the header of its screen. */
export class HeaderSearch {
  readonly searchResetFlag = observable(false);
  /** What is searched, unless the header's field shows it: a code that was scanned, or a text that the user comes back to. */
  readonly unseenText = computed(() => (this.#isTextInHeader.value ? '' : this.searchText.value));

  readonly #isTextInHeader = observable(false);

  constructor(
    private readonly searchText: ReadonlyObservable<string>,
    private readonly onSearch: (detail: SearchActionDetail) => void,
    private readonly type: 'text' | 'scan' = 'text',
  ) {}

  readonly search = ({ detail }: CustomEvent<SearchActionDetail>): void => {
    this.#isTextInHeader.value = this.type === 'text' || 'clearedText' in detail;
    this.onSearch(detail);
  };

  readonly endSearch = (): void => {
    this.searchResetFlag.value = !this.searchResetFlag.peek();
    this.onSearch({ searchText: '', searchCancelled: true });
  };
}
