import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import type { state } from 'vkcore';
import type { MissingPanel } from '../../kestrix-composites/kx-vkm/list-state/index.ts';
import type { ScreenVisit } from '../screenVisit.ts';
import { FoundAnnouncement } from './foundAnnouncement.ts';
import { collapseOffset, ListScroller, type ScrollPlace } from './listScroller.ts';
import { explainMissing, type Situation } from './missingRecords.ts';
import type { RecordList } from './recordList.ts';

/** Display state of a screen's list, also while the list is loading, and if the screen has failed. */
export class ListDisplay {
  /** Undefined if the screen has failed. */
  readonly status = computed((): state.Verdict | undefined =>
    this.renderState.value ? undefined : (this.#records.value?.status.value ?? 'waiting'),
  );
  readonly listItemsObs = computed(() => this.#records.value?.cards.items.value ?? []);
  readonly showsSkeletons = computed(() => this.status.value === 'waiting' && this.listItemsObs.value.length === 0);
  readonly restStatus = computed(() => (this.status.value === 'shown' && this.#records.value?.restStatus.value) || '');
  readonly slimHeaderCollapsed = observable(false);

  readonly #records = observable<RecordList | undefined>(undefined);
  readonly #announcement = new FoundAnnouncement();
  #scroller: ListScroller | undefined;

  /** `renderState` is "error" if the screen itself has failed. */
  constructor(private readonly renderState: ReadonlyObservable<'' | 'error'>) {}

  /** Scroll position. Undefined at the top. Still available after the user has left the screen. */
  get place(): ScrollPlace | undefined {
    return this.#scroller?.place;
  }

  /** Displays a list. `savedPlace` is the scroll position to restore. */
  show(visit: ScreenVisit, records: RecordList, page: HTMLElement | undefined, savedPlace?: ScrollPlace): void {
    this.#records.value = records;
    visit.onEnd(() => this.#announcement.end());
    const container = page?.querySelector('.record-list-end')?.parentElement;
    if (!container) return;
    const scroller = new ListScroller(container, records, (offset) => {
      this.slimHeaderCollapsed.value = offset > collapseOffset;
    });
    this.#scroller = scroller;
    visit.onEnd(() => scroller.end());
    if (!savedPlace || records.status.peek() !== 'shown') return;
    this.slimHeaderCollapsed.value = savedPlace.index > 0;
    void scroller.returnTo(savedPlace);
  }

  /**
   * Call this after each change of the search text. `lists` contain the results, by default only the displayed list.
   */
  announceFound(searchText: string, lists?: readonly RecordList[]): void {
    const records = this.#records.peek();
    if (searchText && records) this.#announcement.start(lists ?? [records]);
    else this.#announcement.end();
  }

  toTop(): void {
    this.#scroller?.toTop();
  }

  explainMissing(situation: Omit<Situation, 'status'>): MissingPanel | undefined {
    if (this.renderState.value) return { type: 'error' };
    return this.status.value && explainMissing({ ...situation, status: this.status.value });
  }
}
