import { observable } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import type { CardLists } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { CardEntry } from './cardEntry.ts';
import { type CardFeed, followRecords, followSuggestions } from './cardFeeds.ts';
import { followCompanyNews } from './companyNews.ts';
import { ReportCharts } from './reportCharts.ts';

/** These cards only open another screen, and have no data. */
const staticContentResources = ['aroundMe', Constants.REPORT_CONFIG_RESOURCE_NAME];

const typeField = 'ActivityTypeCode';

function feedOf(entry: CardEntry, stateId: string, charts: ReportCharts): CardFeed | undefined {
  const { resourceName, cardConfig } = entry;
  if (cardConfig.type === 'visualization') return charts.follow(entry);
  if (cardConfig.type === 'list' || staticContentResources.includes(resourceName)) return undefined;
  if (resourceName === 'salesSuggestions') return followSuggestions(entry, stateId);
  return resourceName === 'lumafact' ? followCompanyNews(entry, stateId) : followRecords(entry, stateId);
}

/** Loads the contents of the home page's cards, with a separate request for each. */
export class CardContents {
  readonly lovData = observable<CardLists>({});

  readonly #feeds = new Map<CardEntry, CardFeed>();
  readonly #charts: ReportCharts;
  #endLists: (() => void) | undefined;

  constructor(
    private readonly stateId: string,
    /** Data for charts is only loaded if the user can see them. */
    isSeen: (entry: CardEntry) => boolean,
  ) {
    this.#charts = new ReportCharts(stateId, isSeen);
  }

  /** Replaces the previous cards. */
  _homeCardSubscription(cards: readonly CardEntry[]): void {
    this.end();
    for (const entry of cards) {
      const feed = feedOf(entry, this.stateId, this.#charts);
      if (feed) this.#feeds.set(entry, feed);
    }
    const readLists = () => {
      this.lovData.value = { [typeField]: state.store.getState().lov.appointments?.[typeField]?.data };
    };
    this.#endLists = state.follow(({ lov }) => lov.appointments?.[typeField]?.data, readLists);
    readLists();
  }

  /** Fetches the contents of one card, or of all. */
  fetch(only?: CardEntry): void {
    for (const [entry, feed] of this.#feeds) {
      if (only && entry !== only) continue;
      feed.fetch();
      if (entry.resourceName !== 'appointments') continue;
      void state.store.dispatch(actions.fetchLov({ objectName: entry.resourceName }, typeField));
    }
  }

  /** Call this when other cards may have become visible. */
  fillCharts(): void {
    this.#charts.update();
  }

  /** Replaces an appointment that has ended. */
  showNextAppointment(): void {
    for (const [{ resourceName }, feed] of this.#feeds) if (resourceName === 'appointments') feed.redraw();
  }

  /** Call this when the user has made changes that the server doesn't know yet. */
  showPendingChanges(): void {
    for (const [{ resourceName }, feed] of this.#feeds)
      if (resourceName === 'appointments' || resourceName === 'salesSuggestions') feed.redraw();
  }

  redraw(entry: CardEntry): void {
    this.#feeds.get(entry)?.redraw();
  }

  end(): void {
    for (const feed of this.#feeds.values()) feed.end();
    this.#feeds.clear();
    this.#endLists?.();
  }
}
