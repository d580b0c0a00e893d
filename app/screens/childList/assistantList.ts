import { actions, state } from 'vkcore';
import { answeredRecords } from '../../assistant/answeredRecords.ts';
import { shownSource } from '../../records/list/rowSource.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findRecordType } from './recordType.ts';
import type { ShownList } from './shownList.ts';
import { TextFilter } from './textFilter.ts';
import { listTypedRecords } from './typedRecords.ts';

/**
 * Lists the records of the assistant's answer. No more records can be loaded, since only the assistant knows the query.
 */
export async function openAssistantList(
  visit: ScreenVisit,
  objectName: string,
  onRestart: () => void,
): Promise<ShownList> {
  const { stateId } = visit;
  const type = await findRecordType(objectName);
  const filter = new TextFilter();
  const { canCreate: _canCreate, ...list } = listTypedRecords(visit, type, { arrange: filter.select });
  return {
    ...list,
    start(snapshot) {
      const answer = answeredRecords.take(Constants.ROUTER_STATE_BOT);
      if (answer) {
        // The chat shows them again when the user returns to it.
        answeredRecords.put(answer, Constants.ROUTER_STATE_BOT);
        state.store.dispatch(actions.fetchObjectsSuccess(stateId, answer.clone(), { objectName }));
      }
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
