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

/** Page size while searching. Large, because only matching records are drawn. */
const searchPageSize = 500;

const headingKeys = { today: 'list.DUE_TODAY', past: 'list.PAST_DUE', future: 'list.DUE_LATER' } as const;

/**
 * Lists the records of a home page card. Starts with a copy of the card's records, so that the order that the user
 * chooses here doesn't affect the card.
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
  const groupsOf = (rows: readonly model.Row[], isOpen?: () => boolean) =>
    groupTasks(rows, setting, new Date(), isOpen).filter(({ isShown }) => isShown);
  const arrangeTasks = (rows: readonly model.Row[]) => {
    const groupedTasks = groupsOf(rows).flatMap(({ tasks }) => tasks);
    return order.requested ? rows.filter((row) => groupedTasks.includes(row)) : groupedTasks;
  };

  const list = listTypedRecords(visit, type, {
    arrange: (records) =>
      filter.select(name === 'tasks' ? arrangeTasks(records.flatMap((each) => rowOf(each) ?? [])) : records),
    onAnswer: (page) => order.acceptAnswer(page),
  });
  const cards = list.records.cards.items;
  /** If the user has chosen an order, there are no headings, since the groups are mixed. */
  const showHeadings = () => {
    const headings = new Map<TemplateItem, string>();
    const cardsByRow = new Map<model.Row | undefined, TemplateItem>();
    for (const card of cards.peek()) cardsByRow.set(list.records.findRow(card.itemKey), card);
    const rows = [...cardsByRow.keys()].flatMap((row) => row ?? []);
    // Tasks that the user has just completed stay in their group.
    for (const { name: group, tasks } of order.requested ? [] : groupsOf(rows, () => true)) {
      const first = cardsByRow.get(tasks[0]);
      if (tasks[0] && first) headings.set(first, say(headingKeys[group]));
    }
    for (const card of cards.peek()) card.bucketTitle.value = headings.get(card) ?? '';
  };
  if (name === 'tasks') visit.onEnd(cards.subscribe(showHeadings));
  const order = new ListOrder({ objectName: name, choices: type.choices, scope: `${name}-home-${name}` }, () => {
    list.records.open(findSource());
    showHeadings();
    onRestart();
  });

  function findSource() {
    // In demo mode, there is no server to fetch more from.
    if (util.Utility.isInDemoMode()) return shownSource(stateId);
    const defaultRequest = requestOf(setting, name);
    const { requested } = order;
    const request = requested
      ? { ...defaultRequest, elastic: { ...defaultRequest.elastic, sort: [requested] } }
      : defaultRequest;
    return {
      ...listSource(stateId, request),
      fetchNext() {
        // The device stores pages as they were loaded, so offline requests need the usual page size.
        const needsLargePage = filter.searchText !== '' && util.Utility.isOnline();
        void state.store.dispatch(
          actions.fetchNext(stateId, needsLargePage ? { ...request, limit: searchPageSize } : request),
        );
      },
    };
  }

  return {
    ...list,
    order,
    start(snapshot) {
      const cardRows = state.store.getState().home[name]?.data?.rows;
      if (!snapshot && cardRows) {
        state.store.dispatch(actions.fetchObjectsSuccess(stateId, cardRows.clone(), { objectName: name }));
      }
      filter.searchText = snapshot?.searchText ?? '';
      if (!snapshot && order.requested) list.records.open(findSource());
      else list.records.resume(findSource(), snapshot?.reach ?? { topIndex: 0 });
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
