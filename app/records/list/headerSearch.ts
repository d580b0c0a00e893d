import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import type { SearchActionDetail } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';

/** Search field for a list, in the header of its screen. */
export class HeaderSearch {
  readonly searchResetFlag = observable(false);
  /**
   * Search text that the header's field doesn't show: a scanned code, or the text of a search to which the user has
   * returned.
   */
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
