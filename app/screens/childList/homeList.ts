import { actions, type model, type services, state, util } from 'vkcore';
import { say } from '../../i18n/list.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { listSource, shownSource } from '../../records/list/rowSource.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { rowOf } from '../../templates/record.ts';
import { groupTasks } from '../../templates/taskGroups.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import { requestOf } from '../home/cardFeeds.ts';
import { ListOrder } from './listOrder.ts';
import { findRecordType } from './recordType.ts';
import type { ShownList } from './shownList.ts';
import { TextFilter } from './textFilter.ts';
import { listTypedRecords } from './typedRecords.ts';

/** Page size while searching. It is large because records that don't match aren't drawn. */
const searchPageSize = 500;

const headingKeys = { today: 'list.DUE_TODAY', past: 'list.PAST_DUE', future: 'list.DUE_LATER' } as const;

/**
 * Lists the records of a home page card. The list starts with the card's records, but stores them and all others under
 * its own key. Otherwise, the card would take over the order that the user chooses here.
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
  const groupsOf = (rows: readonly model.Row[]) => groupTasks(rows, setting).filter(({ isShown }) => isShown);
  const arrangeTasks = (rows: readonly model.Row[]) => {
    const grouped = groupsOf(rows).flatMap(({ tasks }) => tasks);
    if (!order.requested) return grouped;
    const shown = new Set(grouped);
    return rows.filter((row) => shown.has(row));
  };

  const list = listTypedRecords(visit, type, {
    arrange: (records) =>
      filter.select(name === 'tasks' ? arrangeTasks(records.flatMap((each) => rowOf(each) ?? [])) : records),
    onAnswer: (page) => order.take(page),
  });
  const cards = list.records.cards.items;
  /** If the user has chosen an order, there are no headings, since the groups are mixed. */
  const showHeadings = () => {
    const headings = new Map<TemplateItem, string>();
    const owners = new Map<model.Row | undefined, TemplateItem>();
    for (const card of cards.peek()) owners.set(list.records.findRow(card.itemKey), card);
    const rows = [...owners.keys()].flatMap((row) => row ?? []);
    for (const { name: group, tasks } of order.requested ? [] : groupsOf(rows)) {
      const first = owners.get(tasks[0]);
      if (tasks[0] && first) headings.set(first, say(headingKeys[group]));
    }
    for (const card of cards.peek()) card.bucketTitle.value = headings.get(card) ?? '';
  };
  if (name === 'tasks') visit.own(cards.subscribe(showHeadings));
  const order = new ListOrder({ objectName: name, choices: type.choices, scope: `${name}-home-${name}` }, () => {
    list.records.open(findSource());
    showHeadings();
    onRestart();
  });

  function findSource() {
    // In demo mode, there is no server to fetch more from.
    if (util.Utility.isInDemoMode()) return shownSource(stateId);
    const plain = requestOf(setting, name);
    const { requested } = order;
    const request = requested ? { ...plain, elastic: { ...plain.elastic, sort: [requested] } } : plain;
    return {
      ...listSource(stateId, request),
      fetchNext() {
        // The device stores pages as they were loaded, so offline requests need the usual page size.
        const isWide = filter.searchText !== '' && util.Utility.isOnline();
        void state.store.dispatch(actions.fetchNext(stateId, isWide ? { ...request, limit: searchPageSize } : request));
      },
    };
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
      if (!place && order.requested) list.records.open(findSource());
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
