import { actions, type model, type services, state, util } from 'vkcore';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { listSource, shownSource } from '../../records/rowSource.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { rowOf } from '../../templates/record.ts';
import { groupTasks } from '../../templates/taskGroups.ts';
import { Constants } from '../../vocabulary/index.ts';
import { requestOf } from '../home/cardFeeds.ts';
import { ListOrder } from './listOrder.ts';
import { findRecordType } from './recordType.ts';
import type { ShownList } from './shownList.ts';
import { TextFilter } from './textFilter.ts';
import { listTypedRecords } from './typedRecords.ts';

/**
 * The records of a card of the home page. The list begins with what the card has, and goes on under its own key: the card
 * would else come back in the order that the user chose here.
 */
export async function openHomeList(
  visit: ScreenVisit,
  { name, homecard }: { readonly name: string; readonly homecard: services.HomePageCardSetting | undefined },
  onRestart: () => void,
): Promise<ShownList> {
  const { stateId } = visit;
  const type = await findRecordType(name);
  const filter = new TextFilter();
  const setting = homecard ?? { resource: name };
  const inGroups = (rows: readonly model.Row[]) =>
    groupTasks(rows, setting).flatMap(({ isShown, tasks }) => (isShown ? tasks : []));

  const list = listTypedRecords(visit, type, {
    arrange: (records) =>
      filter.select(name === 'tasks' ? inGroups(records.flatMap((each) => rowOf(each) ?? [])) : records),
    onAnswer: (page) => order.take(page),
  });
  const order = new ListOrder({ objectName: name, choices: type.choices, scope: `${name}-home-${name}` }, () => {
    list.records.open(findSource());
    onRestart();
  });

  function findSource() {
    const request = requestOf(setting, name);
    const { asked } = order;
    const source = listSource(
      stateId,
      asked ? { ...request, elastic: { ...request.elastic, sort: [asked] } } : request,
    );
    // A demonstration has nobody to ask for more.
    return util.Utility.isInDemoMode() ? shownSource(stateId) : source;
  }

  return {
    ...list,
    order,
    start(place) {
      const shown = state.store.getState().home[name]?.data?.rows;
      if (!place && shown) {
        state.store.dispatch(actions.fetchObjectsSuccess(stateId, shown.clone(), { objectName: name }));
      }
      filter.searchText = place?.searchText ?? '';
      if (!place && order.asked) list.records.open(findSource());
      else list.records.resume(findSource(), place?.reach ?? { topIndex: 0 });
    },
    search(searchText) {
      filter.searchText = searchText;
      list.records.rearrange();
      onRestart();
    },
    create: () =>
      handleNavigation(Constants.NAVIGATION_ACTION_CREATE, name, undefined, Constants.HOME_LIST_CREATE_ACTION),
  };
}
