/*
 * Opens a list of the records that the assistant answered with. The rows are put into the store
 * under the visit's state ID, and the list reads them from there. The first page is shown at once
 * and replaced when the other pages have been loaded. Searching filters the loaded rows on the
 * device.
 */
import { actions, bot, log, type model, state } from 'vkcore';
import { answeredRecords } from '../../assistant/answeredRecords.ts';
import { shownSource } from '../../records/list/rowSource.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findRecordType } from './recordType.ts';
import type { ShownList } from './shownList.ts';
import { TextFilter } from './textFilter.ts';
import { listTypedRecords } from './typedRecords.ts';

/** Returns the records of all pages of an answer. Undefined if it has only one. */
async function fetchOtherPages(shown: model.CollectionOfRows): Promise<model.CollectionOfRows | undefined> {
  const messages = state.store.getState().bot?.messages?.data ?? [];
  // Compares by identity, so the caller has to pass the collection that the chat message holds. A
  // clone would not be found.
  const answer = messages.find((each) => each instanceof bot.BotMessage && each.rows === shown);
  return answer instanceof bot.BotMessage && (shown.hasMore || shown.offset > 0)
    ? bot.fetchAllPages(answer)
    : undefined;
}

/** Lists the records of the assistant's answer, with those of its other pages. */
export async function openAssistantList(
  visit: ScreenVisit,
  objectName: string,
  onRestart: () => void,
): Promise<ShownList> {
  const { stateId } = visit;
  const type = await findRecordType(objectName);
  const filter = new TextFilter();
  // Leaves out canCreate, so this list doesn't offer to create records.
  const { canCreate: _canCreate, ...list } = listTypedRecords(visit, type, { arrange: filter.select });
  return {
    ...list,
    start(snapshot) {
      const answer = answeredRecords.take(Constants.ROUTER_STATE_BOT);
      if (answer) {
        // The chat shows them again when the user returns to it.
        answeredRecords.put(answer, Constants.ROUTER_STATE_BOT);
        const show = (rows: model.CollectionOfRows) =>
          state.store.dispatch(actions.fetchObjectsSuccess(stateId, rows, { objectName }));
        // If loading the other pages fails, these rows stay on the screen.
        show(answer.clone());
        fetchOtherPages(answer)
          .then((rows) => rows && show(rows))
          .catch((error: unknown) =>
            log.VKCoreLogger.getLogger().error('Failed to load the other records of an answer: ', error),
          );
      }
      // Set before the list is opened, so that the restored search already applies to the first
      // rows.
      filter.searchText = snapshot?.searchText ?? '';
      list.records.open(shownSource(stateId));
    },
    search(searchText) {
      filter.searchText = searchText;
      list.records.rearrange();
      onRestart();
    },
  };
}
