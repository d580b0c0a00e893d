/*
 * Lists suggested next steps as cards that the user can follow or dismiss, from either of two
 * services. The presence of recommendedFor tells them apart throughout: it decides how answers are
 * read, how a dismissal is reported and how a suggestion is followed. Each answer is arranged into
 * a map by key, from which the cards are drawn and in which button events find their data.
 * Dismissed keys are kept for the lifetime of the list and filtered out of every arrangement.
 */
import type { model } from 'vkcore';
import { showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/list.ts';
import { getEntityDetails, getSalesSuggestionsTemplate } from '../../layout/viewConstructor.ts';
import {
  onActionSuggestion,
  setRecommendationFeedbackResponseCode,
  setSuggestionRecipientResponseCode,
} from '../../recordActions/handleAction.ts';
import {
  convertObjectNameToGQLObjectName,
  followRecommendation,
  type RecommendedRecord,
} from '../../recordActions/recommendations.ts';
import { RecordList } from '../../records/list/recordList.ts';
import { type RowSource, recommendationSource, suggestionSource } from '../../records/list/rowSource.ts';
import { getFailureText } from '../../records/saving/refusedSave.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { rowOf, type ShownRecord } from '../../templates/record.ts';
import { readRecommendations } from '../../templates/suggestions/recommendations.ts';
import { readOpenSuggestions } from '../../templates/suggestions/salesSuggestions.ts';
import { type CardData, getSuggestionItemKey } from '../../templates/suggestions/suggestionCards.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findSuggestionServices } from '../summary/advice.ts';
import type { ShownList } from './shownList.ts';

const { DISMISSED } = Constants.RECIPIENT_RESPONSE_CODE;

interface SuggestionPlan {
  readonly source: RowSource;
  /** Type of the record that the suggestions are for, or the screen that shows the user's own suggestions. */
  readonly objectName: string;
  /** The record that the suggestions are for. Set only if they come from the newer service. */
  readonly recommendedFor?: RecommendedRecord;
}

/** Lists the suggestions for the record that the user came from. */
export async function openSuggestions(visit: ScreenVisit, objectName: string, row: model.Row): Promise<ShownList> {
  const { stateId } = visit;
  const [{ isNew, sourceType }, { labelSingular }] = await Promise.all([
    findSuggestionServices(),
    getEntityDetails(objectName),
  ]);
  // The older service needs just the row. Leaving out recommendedFor makes listSuggestions use
  // that service's reader and response calls.
  if (!isNew) return listSuggestions(visit, { objectName, source: suggestionSource(stateId, row) });
  const query = {
    objectName: convertObjectNameToGQLObjectName(objectName),
    itemId: String(row.getPrimaryKeyValue()),
    sourceType,
  };
  const recommendedFor = { stateId, objectName, labelSingular, row, contacts: [] };
  return listSuggestions(visit, { objectName, source: recommendationSource(stateId, query), recommendedFor });
}

/** Lists the next steps that the company's services suggest, with buttons to follow and to dismiss each of them. */
export function listSuggestions(visit: ScreenVisit, { source, objectName, recommendedFor }: SuggestionPlan): ShownList {
  const { stateId } = visit;
  /** Dismissed suggestions. An answer in flight may still contain them. */
  const dismissed = new Set<unknown>();
  let suggestionsByKey = new Map<unknown, CardData>();

  // Recommendations are read from copies of the plain values. The older suggestions are read from
  // rows, and records without a row are dropped.
  const toSuggestions = (records: readonly ShownRecord[]) =>
    recommendedFor
      ? readRecommendations(records.map(({ currentValues }) => ({ ...currentValues })))
      : readOpenSuggestions(records.flatMap((record) => rowOf(record) ?? []));
  // The key field has to be the one that suggestionsByKey is built from, or the buttons wouldn't
  // find their suggestion.
  const records = new RecordList({
    stateId,
    objectName: 'salesSuggestions',
    template: { ...getSalesSuggestionsTemplate(), itemKey: { name: 'key' } },
    arrange(answer) {
      // Replaced with each arrangement, so buttons act on the latest data. A repeated key yields
      // one card: keys 1, 2, 1 give two cards in the order 1, 2, and the first shows the data of
      // the third entry.
      suggestionsByKey = new Map(toSuggestions(answer).map((each) => [each.key, each]));
      const type = say('labels.RECOMMENDED_ACTION');
      const remaining = [...suggestionsByKey.values()].filter(({ key }) => !dismissed.has(key));
      return remaining.map((each) => ({ currentValues: { ...each, type } }));
    },
  });
  visit.onEnd(() => records.end());

  async function dismiss({ key, suggestionRow }: CardData): Promise<void> {
    // The key has to be in the set before the list is rearranged, since arrange filters by it. The
    // card thus disappears without waiting for the service.
    dismissed.add(key);
    records.rearrange();
    if (recommendedFor) {
      // No result is awaited for this service, so the steps below for a failed save apply to the
      // other one.
      setRecommendationFeedbackResponseCode(stateId, suggestionRow, DISMISSED, objectName);
      return;
    }
    if (await setSuggestionRecipientResponseCode(stateId, suggestionRow, DISMISSED)) return;
    // The save has failed, so the suggestion may be shown again. This must precede the refresh,
    // which would otherwise filter it out once more.
    dismissed.delete(key);
    // The user has left the list, so there is nothing to refresh and no message is shown.
    if (visit.isOver) return;
    // A list that was fetched during the save may already lack the suggestion.
    records.refresh();
    showMessage({ message: getFailureText(), type: 'MESSAGE_TYPE_ERROR' });
  }

  const label = say('labels.recommendations');
  return {
    entity: { label, labelSingular: label },
    records,
    isChild: true,
    actions: {
      suggestionCardActionHandler({ detail: { action, itemKey } }) {
        // Without a key, or with one that the latest answer no longer contains, the tap does
        // nothing.
        const data = suggestionsByKey.get(itemKey?.value?.peek());
        if (!data) return;
        if (action.id === 'dismissSuggestion') void dismiss(data);
        else if (action.id === 'actOnSuggestion') {
          if (recommendedFor) void followRecommendation(getSuggestionItemKey(data, 'recommendations'), recommendedFor);
          else onActionSuggestion(stateId, getSuggestionItemKey(data, 'salesSuggestions'), objectName);
        }
      },
    },
    start: () => records.open(source),
  };
}
