import { batch, observable, observableArray } from 'kxs/kxobservable';
import { actions, log, type model, state, util } from 'vkcore';
import { getSalesSuggestionsTemplate } from '../../layout/viewConstructor.ts';
import { convertObjectNameToGQLObjectName } from '../../recordActions/recommendations.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { followPendingChanges } from '../../templates/pendingChanges.ts';
import { isEmpty } from '../../templates/record.ts';
import { getCollectionOfRows, handleStateUpdate } from '../../templates/storeSlice.ts';
import { populateRecommendationIntoListTemplate } from '../../templates/suggestions/recommendations.ts';
import { populateSalesSuggestionsIntoListTemplate } from '../../templates/suggestions/salesSuggestions.ts';
import type { SuggestionCard } from '../../templates/suggestions/suggestionCards.ts';
import {
  isNewRecommendationEnabled,
  isNextBestActionsEnabled,
  isSalesInsightsEnabled,
  isSalesSuggestionsEnabled,
} from '../../userAccess/featureSwitches.ts';
import { RECOMMENDATIONS_SOURCE_TYPE as sources } from '../../vocabulary/serverNames.ts';

type DetailEntry = state.State['detail'][string];

/** Types of records that can have suggestions. */
const typesWithSuggestions: readonly string[] = ['accounts', 'contacts', 'leads', 'opportunities'];

/** Returns which suggestion service the company uses. `sourceType` lists what to request from the newer one. */
export async function findSuggestionServices() {
  const [isNew, ...areEnabled] = await Promise.all([
    isNewRecommendationEnabled(),
    isSalesSuggestionsEnabled(),
    isSalesInsightsEnabled(),
    isNextBestActionsEnabled(),
  ]);
  const names = [sources.SALES_SUGGESTIONS, sources.SALES_INSIGHTS, sources.NEXT_BEST_ACTION];
  return { isNew, sourceType: names.filter((_, at) => areEnabled[at]).join(','), hasSuggestions: areEnabled[0] };
}

/** Offline, the device may also return suggestions for other records. */
function isAbout(suggestion: model.Row, record: model.Row): boolean {
  const key = suggestion.get('ParentObjectId');
  return isEmpty(key) || util.isSameKey(key, record.getPrimaryKeyValue());
}

/** Suggestions of the company's services for a record. */
export class Advice {
  readonly items = observableArray<SuggestionCard>();
  /** True while the services may still return suggestions. */
  readonly isAwaited = observable(false);
  /**
   * True if the suggestions arrive after the rest of the page. Showing them in the head would then push the page down.
   */
  readonly isLate = observable(false);
  /** True if the company uses the newer service, whose suggestions are called recommendations. */
  isNew = false;

  readonly #template = getSalesSuggestionsTemplate();
  #redraw = (): void => {};

  /**
   * `dismissed` contains the keys of dismissed suggestions. Answers to earlier requests may still contain these
   * suggestions.
   */
  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
    private readonly dismissed: Set<unknown>,
  ) {
    // The user may have just called the customer, as suggested.
    visit.onEnd(followPendingChanges(() => this.#redraw()));
  }

  async load(row: model.Row): Promise<void> {
    const { objectName, visit } = this;
    if (!typesWithSuggestions.includes(objectName)) return;
    batch(() => {
      this.isAwaited.value = true;
      this.#showEarlierAnswer(row);
    });
    const { isNew, sourceType, hasSuggestions } = await findSuggestionServices().catch((error: unknown) => {
      this.isAwaited.value = false;
      throw error;
    });
    if (visit.isOver) return;
    this.isNew = isNew;
    if (isNew) this.#loadRecommendations(row, sourceType);
    else if (hasSuggestions) this.#loadSuggestions(row);
    else this.isAwaited.value = false;
  }

  dismiss(key: unknown): void {
    this.dismissed.add(key);
    this.#removeDismissed();
  }

  /** Shows what the store has from the user's last visit, so that the page needn't wait for the server again. */
  #showEarlierAnswer(row: model.Row): void {
    const { suggestions, recommendations } = state.store.getState().detail[this.visit.stateId] ?? {};
    if (suggestions?.stage === 'final') this.#showSuggestions(suggestions, row);
    else if (recommendations?.stage === 'final') this.#showRecommendations(recommendations);
  }

  #loadSuggestions(row: model.Row): void {
    const { stateId } = this.visit;
    this.visit.follow(
      ({ detail }) => detail[stateId]?.suggestions,
      (slice) => this.#showSuggestions(slice, row),
    );
    void state.store.dispatch(actions.fetchSuggestions(stateId, { objectName: 'salesSuggestions', row }));
  }

  #loadRecommendations(row: model.Row, sourceType: string): void {
    const { stateId } = this.visit;
    this.visit.follow(
      ({ detail }) => detail[stateId]?.recommendations,
      (slice) => this.#showRecommendations(slice),
    );
    const itemId = String(row.getPrimaryKeyValue());
    const recommendationQuery = { objectName: convertObjectNameToGQLObjectName(this.objectName), itemId, sourceType };
    void state.store.dispatch(actions.fetchRecommendation(stateId, { recommendationQuery }));
  }

  #showSuggestions(slice: DetailEntry['suggestions'], row: model.Row): void {
    this.#show(slice, () => {
      // Until the server answers, shows the suggestions that the device has loaded for the home page.
      const rows = slice?.stage === 'device' ? getCollectionOfRows(slice.data) : handleStateUpdate(slice);
      if (typeof rows === 'string') return;
      const ownSuggestions = rows.filter((each) => isAbout(each, row));
      populateSalesSuggestionsIntoListTemplate(ownSuggestions, this.#template, this.items);
    });
  }

  #showRecommendations(slice: DetailEntry['recommendations']): void {
    this.#show(slice, () => {
      const recommendations = handleStateUpdate(slice, 'recommendations');
      if (typeof recommendations === 'string') return;
      this.items.value = [];
      populateRecommendationIntoListTemplate(recommendations, this.#template, this.items);
    });
  }

  /** After a failure, the cards stay as they are. */
  #show(slice: state.SliceEntry<unknown> | undefined, fill: () => void): void {
    this.#redraw = () => this.#show(slice, fill);
    try {
      batch(() => {
        fill();
        this.#removeDismissed();
      });
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to load the suggestions for a record: ', error);
    }
    if (state.isSettled(slice) || this.items.peek().length > 0) this.isAwaited.value = false;
  }

  #removeDismissed(): void {
    const cards = this.items.peek();
    const remaining = cards.filter(({ itemKey }) => !this.dismissed.has(itemKey.peek().value));
    if (remaining.length < cards.length) this.items.value = remaining;
  }
}
