/*
 * Lists the records that a report's saved search finds, with a title, search and order. The
 * report's criteria are the base of each request, and the user's order and search text are laid
 * over them. The saved searches are fetched separately and supply the title and the default order.
 */
import { observable } from 'kxs/kxobservable';
import { actions, state } from 'vkcore';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { listSource } from '../../records/list/rowSource.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import type { ReportObject } from '../../shell/navigationParameters.ts';
import { Constants } from '../../vocabulary/index.ts';
import { ListOrder } from './listOrder.ts';
import { findRecordType } from './recordType.ts';
import type { ShownList } from './shownList.ts';
import { listTypedRecords } from './typedRecords.ts';

/** Lists the records behind one item of a report's chart. A saved search finds them. */
export async function openReportList(
  visit: ScreenVisit,
  objectName: string,
  { elastic }: ReportObject,
  onRestart: () => void,
): Promise<ShownList> {
  const { stateId } = visit;
  const type = await findRecordType(objectName);
  const title = observable<string | undefined>(undefined);
  let searchText = '';

  const list = listTypedRecords(visit, type, { onAnswer: (page) => order.acceptAnswer(page) });
  // Has no scope, so the chosen order isn't stored. It survives in the snapshot, from which start
  // restores it.
  const order = new ListOrder({ objectName, choices: type.choices }, restart);

  function findSource() {
    const { requested } = order;
    // Later parts win over the report's own. With a requested sort by Name and the text "acme",
    // the criteria keep queryId and gain sort and searchText.
    const criteria = { ...elastic, ...(requested && { sort: [requested] }), ...(searchText && { searchText }) };
    return listSource(stateId, { objectName, elastic: criteria });
  }

  function restart() {
    list.records.open(findSource());
    onRestart();
  }

  visit.follow(
    ({ savedSearch }) => savedSearch[stateId]?.data,
    (searches) => {
      // Until a search with the report's id is found, the title stays undefined and the screen
      // shows its default one.
      const search = searches?.find(({ id }) => id === elastic.queryId);
      title.value = search?.name;
      order.serverDefault = type.choices.read(search?.sort);
    },
  );
  void state.store.dispatch(actions.fetchSavedSearches(stateId, { objectName }));

  return {
    ...list,
    title,
    order,
    start(snapshot) {
      // Both values must be restored before findSource reads them.
      searchText = snapshot?.searchText ?? '';
      order.requested = snapshot?.sort;
      if (snapshot) list.records.resume(findSource(), snapshot.reach);
      else list.records.open(findSource());
    },
    search(text) {
      searchText = text;
      restart();
    },
    create: () =>
      handleNavigation(Constants.NAVIGATION_ACTION_CREATE, objectName, undefined, Constants.HOME_LIST_CREATE_ACTION),
  };
}
