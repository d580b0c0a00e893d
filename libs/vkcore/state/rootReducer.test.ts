/*
 * Checks the combined reducer from outside: plain actions go in, and only the resulting state is
 * compared. Most cases are rows of one table, which replay a few actions on a fresh state and read
 * one part of the result. The separate tests below it cover merged pages, released screen keys,
 * unchanged state and renewed records, where several parts or the identity of objects matter.
 * Sample records and pages are shared between tests, so a reducer that changed them in place could
 * make another test fail.
 */
import { expect, it } from 'vitest';
import { CollectionOfRows } from '../model/collectionOfRows.ts';
import { sampleShape } from '../model/library.testing.ts';
import { Row } from '../model/row.ts';
import type { PlainAction } from './actionTypes.ts';
import { rootReducer, type State } from './rootReducer.ts';

const shape = sampleShape();
/**
 * Two calls with the same number create separate objects that count as the same record. Without a
 * second argument the name follows the number, so record 2 is called "Deal 2".
 */
const deal = (DealId: number, Name = `Deal ${DealId}`) => new Row(shape, { DealId, Name });

/**
 * Sets only the rows and the hasMore flag. Everything else keeps the defaults of a new collection.
 */
function page(rows: Row[], hasMore = false): CollectionOfRows {
  const collection = new CollectionOfRows();
  collection.setRows(rows);
  collection.setHasMore(hasMore);
  return collection;
}

/**
 * The inner call passes an undefined state, which makes every slice return its initial value, so
 * each use starts afresh. Array.reduce also passes an index and the array, which rootReducer
 * ignores because it takes two parameters.
 */
const reduceActions = (...actions: readonly PlainAction[]): State =>
  actions.reduce(rootReducer, rootReducer(undefined, { type: 'none' }));

const key = 'a';
/**
 * The two pages hold different records, 1 and 2, so a test can tell which answer the state shows.
 */
const oldPage = page([deal(1)]);
const newPage = page([deal(2)]);
const lov = [{ LookupCode: 'IE', Meaning: 'Ireland' }];
const user = { type: 'USER_LOGIN_STATE_UPDATE', userName: 'niamh.doyle', lastLoginTimestamp: 7 } as const;
/**
 * The remote phases copy both flags from the action, whereas a plain success sets isLoading to
 * false by itself. Actions with a server's answer therefore have to bring these values.
 */
const finished = { isLoading: false, isRemoteLoading: false };

it('starts with 27 slices', () => {
  // The elastic slice is taken out because it starts with a member, while the other 26 start
  // empty. Adding or removing a slice changes that count, so the number has to be adjusted with
  // it.
  const { elastic, ...others } = reduceActions();
  expect(elastic).toEqual({ entities: {} });
  expect(Object.values(others)).toEqual(Array(26).fill({}));
});

// Each row has a title, the actions in order, a function that picks a part of the final state, and
// the expected value. Request numbers matter: once request 5 is the newest, an answer numbered 4
// is dropped and the entry keeps loading, while a second answer numbered 5 is accepted. Actions
// without a number skip that comparison.
it.each<[string, readonly PlainAction[], (state: State) => unknown, unknown]>([
  [
    "a list shows the device's answer, then the server's",
    [
      { type: 'FETCH_OBJECTS_LOADING', key, isLoading: true, request: { id: 1 } },
      { type: 'FETCH_OBJECTS_SUCCESS', key, data: oldPage, request: { id: 1 } },
      { type: 'FETCH_OBJECTS_REMOTE_LOADING', key, isRemoteLoading: true, request: { id: 1 } },
      { type: 'FETCH_OBJECTS_REMOTE_SUCCESS', key, ...finished, data: newPage, request: { id: 1 }, searchText: 'x' },
    ],
    ({ list }) => list[key],
    { id: 1, ...finished, data: newPage, isFromServer: true, error: undefined, searchText: 'x' },
  ],
  [
    "a server failure keeps the device's answer",
    [
      { type: 'FETCH_DETAIL_SUCCESS', key, data: oldPage },
      { type: 'FETCH_DETAIL_REMOTE_ERROR', key, ...finished, error: 'No answer' },
    ],
    ({ detail }) => detail[key],
    { ...finished, data: oldPage, error: 'No answer' },
  ],
  [
    'a search ignores the answer to an older request',
    [
      { type: 'SEARCH_OBJECTS_LOADING', key, isLoading: true, request: { id: 5 } },
      { type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', key, ...finished, data: oldPage, request: { id: 4 } },
    ],
    ({ search }) => search[key],
    { id: 5, isLoading: true },
  ],
  [
    'a list of values ignores the answer to an older request',
    [
      { type: 'FETCH_LOV_LOADING', resource: 'accounts', path: 'State', isLoading: true, request: { id: 5 } },
      { type: 'FETCH_LOV_SUCCESS', resource: 'accounts', path: 'State', data: lov, request: { id: 4 } },
    ],
    ({ lov: { accounts } }) => accounts?.State,
    { id: 5, isLoading: true },
  ],
  [
    'a search accepts both answers to its newest request',
    [
      { type: 'SEARCH_OBJECTS_SUCCESS', key, isLoading: false, data: oldPage, request: { id: 5 } },
      { type: 'SEARCH_OBJECTS_REMOTE_SUCCESS', key, ...finished, data: newPage, request: { id: 5 } },
    ],
    ({ search }) => search[key]?.data,
    newPage,
  ],
  [
    'saved searches are cleared before the device is read, but kept while the server is asked',
    [
      { type: 'FETCH_SAVED_SEARCHES_SUCCESS', key, isLoading: false, data: [] },
      { type: 'FETCH_SAVED_SEARCHES_REMOTE_LOADING', key, isRemoteLoading: true },
      { type: 'FETCH_SAVED_SEARCHES_SUCCESS', key: 'b', isLoading: false, data: [] },
      { type: 'FETCH_SAVED_SEARCHES_LOADING', key: 'b', isLoading: true },
    ],
    ({ savedSearch }) => savedSearch,
    { a: { isLoading: false, isRemoteLoading: true, data: [], error: undefined }, b: { isLoading: true } },
  ],
  [
    'a success clears the error of an earlier failure',
    [
      { type: 'FETCH_URL_DOWNLOAD_ERROR', key, error: 'No answer' },
      { type: 'FETCH_URL_DOWNLOAD_SUCCESS', key, data: { localUrl: 'file:///a', size: 1, type: 'text/plain' } },
      { type: 'COMMIT_ERROR', key, error: 'Not allowed', errorCode: 'VK-403' },
      { type: 'COMMIT_SUCCESS', key },
    ],
    ({ urlDownload, row }) => [urlDownload[key]?.error, row[key]],
    [undefined, { isLoading: false, success: true }],
  ],
  [
    'a dependent list of values has an entry for each parent value',
    [
      { type: 'FETCH_LOV_SUCCESS', resource: 'accounts', path: 'State', data: lov },
      { type: 'FETCH_LOV_LOADING', resource: 'accounts', path: 'State', isLoading: true, parentValue: 'IE' },
    ],
    ({ lov: { accounts } }) => [accounts?.State?.data, accounts?.State_IE],
    [lov, { isLoading: true, parentId: 'IE' }],
  ],
  [
    "signing in removes the previous user's preferences",
    [user, { type: 'STORE_USER_PREFERENCE_SUCCESS', key: 'colour', value: 'blue' }, user],
    ({ common }) => common.user,
    { userName: 'niamh.doyle', lastLoginTimestamp: 7 },
  ],
  [
    'a further page that fails removes the notifications',
    [
      { type: 'FETCH_NOTIFICATIONS_SUCCESS', isLoading: false, data: oldPage },
      { type: 'FETCH_NEXT_NOTIFICATIONS_ERROR', isLoading: false, error: 'No answer' },
    ],
    ({ notifications }) => notifications.data,
    undefined,
  ],
  [
    'pending notifications stop loading when their fetch fails',
    [
      { type: 'FETCH_PENDING_NOTIFICATION_LOADING', isLoading: true },
      { type: 'FETCH_PENDING_NOTIFICATION_ERROR', error: 'No answer' },
    ],
    ({ pushNotification }) => pushNotification,
    { isLoading: false, error: 'No answer' },
  ],
  [
    'scripts add to the field properties that they set earlier',
    [
      { type: 'FIELD_UPDATE_VALUE', key: 'deals_Name', attribute: 'Amount', value: 5 },
      { type: 'FIELD_UPDATE_VISIBLE', key: 'deals_Name', attribute: 'Amount', visible: true },
      { type: 'FIELD_UPDATE_VISIBLE', key: 'deals_Name', attribute: 'Status', visible: false },
      { type: 'FIELD_UPDATE_RESET', key: 'deals_Name', attribute: 'Status' },
    ],
    ({ scripts }) => scripts.fieldUpdates,
    { deals_Name: { data: { fields: { Amount: { value: 5, visible: true } } } } },
  ],
  [
    'resetting the results of scripts keeps the page events',
    [
      { type: 'ACTION_UPDATE_DISABLE_ACTION', key: 'deals', action: 'Save', disable: true },
      { type: 'FIELD_VALUE_CHANGE_PROCESSING', key, isLoading: true },
      { type: 'ON_PAGE_EVENT_SUCCESS', key, eventName: 'onLoad', request: undefined },
      { type: 'SCRIPT_STATE_RESET' },
    ],
    ({ scripts }) => scripts,
    { pageEvents: { a: { isProcessing: false, success: true, eventName: 'onLoad' } } },
  ],
  [
    'pictures of a further page are added to those of the list',
    [
      { type: 'FETCH_AVATAR_LIST_SUCCESS', key, resource: 'deals', data: { 1: { title: 'One' } } },
      { type: 'FETCH_AVATAR_LIST_SUCCESS', key, resource: 'deals', data: { 2: { title: 'Two' } } },
    ],
    ({ avatars }) => avatars[key]?.deals?.data,
    { 1: { title: 'One' }, 2: { title: 'Two' } },
  ],
  [
    'signing out removes all records',
    [user, { type: 'FETCH_OBJECTS_SUCCESS', key, data: oldPage }, { type: 'RESET_OBJECT_STATE' }],
    ({ list, common }) => [list, common.user?.userName],
    [{}, 'niamh.doyle'],
  ],
])('%s', (_what, actions, read, expected) => {
  // toEqual treats a property that is undefined like one that is absent. Expected values can
  // therefore omit members that a phase has reset, such as isFromServer after loading.
  expect(read(reduceActions(...actions))).toEqual(expected);
});

it('merges a further page of related records by their keys', () => {
  // The first and the last have the same key but different names, so the result reveals which
  // version was kept.
  const [one, two, edited] = [deal(1), deal(2), deal(1, 'Edited')];
  const related = { key, relatedKey: 'a-deals' };
  // Each call builds a new state whose first page holds record 1 and promises more, then adds the
  // given collections as further pages.
  const pages = (...collections: readonly CollectionOfRows[]) =>
    reduceActions(
      { type: 'FETCH_RELATED_OBJECTS_SUCCESS', ...related, data: page([one], true) },
      ...collections.map((data) => ({ type: 'FETCH_NEXT_RELATED_SUCCESS', ...related, data }) as const),
    ).detail[key]?.related?.['a-deals']?.data;

  // The edited record takes position 0 from the one it replaces, and record 2 is appended. The
  // flag comes from the further page, so it turns from true to false.
  expect(pages(page([edited, two]))).toMatchObject({ rows: [edited, two], hasMore: false });
  // An empty page that doesn't report the end of the list must leave both the known record and the
  // flag as they were.
  expect(pages(page([]))).toMatchObject({ rows: [one], hasMore: true });
});

it("removes everything that a screen has read when the user can't return to it", () => {
  // A key is released if a piece between separators, or between a separator and either end, equals
  // a released key. "contacts-edit-1" contains the piece "edit-1", but "contacts-edit-12" only
  // yields pieces such as "edit-12" and "12", so a mere common beginning isn't enough.
  const keys = ['edit-1', 'edit-1-news', 'edit-1_contacts', 'contacts-edit-1', 'edit-12', 'contacts-edit-12', 'home'];
  // Fills two slices under the same keys, because the release has to go through each slice
  // separately.
  const reads = keys.flatMap((read): PlainAction[] => [
    { type: 'FETCH_OBJECTS_SUCCESS', key: read, data: oldPage },
    { type: 'FETCH_DUPLICATES_REMOTE_SUCCESS', key: read, data: oldPage },
  ]);
  // Nothing was read under "list-2", which shows that a key without entries does no harm.
  const { list, duplicates } = reduceActions(...reads, { type: 'RELEASE_READS', keys: ['edit-1', 'list-2'] });
  const remainingKeys = ['edit-12', 'contacts-edit-12', 'home'];
  expect([Object.keys(list), Object.keys(duplicates)]).toEqual([remainingKeys, remainingKeys]);
});

it('returns the same state if an action changes nothing', () => {
  const isUserAuthenticated = true;
  const previousState = reduceActions(
    { type: 'USER_AUTHENTICATION_STATE', isUserAuthenticated },
    { type: 'FETCH_OBJECTS_LOADING', key, isLoading: true, request: { id: 2 } },
  );
  // The first two repeat what the state already holds, the third answers request 1 although 2 is
  // the newest, and the last resets scripts that have no results yet.
  const later = [
    { type: 'USER_AUTHENTICATION_STATE', isUserAuthenticated },
    { type: 'FETCH_OBJECTS_LOADING', key, isLoading: true, request: { id: 2 } },
    { type: 'FETCH_OBJECTS_SUCCESS', key, data: oldPage, request: { id: 1 } },
    { type: 'SCRIPT_STATE_RESET' },
  ] satisfies PlainAction[];
  // toBe compares identity. An equal copy would fail here, and would also make listeners run that
  // compare the selected state with Object.is.
  expect(later.reduce(rootReducer, previousState)).toBe(previousState);
});

it('replaces records that were read again in all lists, but not in details and forms', () => {
  const related = 'a-deals';
  // One collection goes into the search, the home card, the detail and its related list. Renewal
  // has to clone it, because replacing its rows in place would also change the record of the
  // detail page.
  const previousState = reduceActions(
    { type: 'FETCH_OBJECTS_SUCCESS', key, data: page([deal(1), deal(2)], true) },
    { type: 'FETCH_OBJECTS_SUCCESS', key: 'b', data: newPage },
    { type: 'SEARCH_OBJECTS_SUCCESS', key, data: oldPage, isLoading: false },
    { type: 'FETCH_HOME_PAGE_CARD_SUCCESS', key, data: { rows: oldPage, totalCount: 1 } },
    { type: 'FETCH_DETAIL_SUCCESS', key, data: oldPage },
    { type: 'FETCH_RELATED_OBJECTS_SUCCESS', key, relatedKey: related, data: oldPage },
  );
  const renewal: PlainAction = { type: 'RENEW_RECORDS', rows: [deal(1, 'New')] };
  const nextState = rootReducer(previousState, renewal);
  const namesIn = (shownPage: CollectionOfRows | undefined) => shownPage?.rows.map((row) => row.get('Name'));
  expect(
    [nextState.list[key]?.data, nextState.search[key]?.data, nextState.home[key]?.data?.rows].map(namesIn),
  ).toEqual([['New', 'Deal 2'], ['New'], ['New']]);
  // The renewed page is a clone with other rows, so it must still know that more records can be
  // fetched.
  expect(nextState.list[key]?.data?.hasMore).toBe(true);
  // Related records count as a list and are renewed, but the detail's own record keeps its old
  // name because a user may be editing it.
  expect([nextState.detail[key]?.related?.[related]?.data, nextState.detail[key]?.data].map(namesIn)).toEqual([
    ['New'],
    ['Deal 1'],
  ]);
  // This list holds only record 2, which wasn't renewed, so its entry must remain the same object.
  expect(nextState.list.b).toBe(previousState.list.b);
});
