import { afterEach, beforeEach, expect, it } from 'vitest';
import { actions, model, type Runtime, services, state } from 'vkcore';
import { sampleRecord, startOffline } from '../../navigation/sampleRecord.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { toLocalIso } from '../../shell/formatting/moments.ts';
import { openChildItems } from './childItems.ts';
import { openHomeList } from './homeList.ts';
import type { ShownList } from './shownList.ts';

let runtime: Runtime;
let visit: ScreenVisit;

beforeEach(async () => {
  runtime = await startOffline();
  const { privileges } = (await services.MetadataProviderFactory.getInstance()).getAppDefinition().connections ?? {};
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: privileges ?? [] });
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  visit = new ScreenVisit('childList-1');
});

afterEach(() => {
  visit.end();
  runtime.end();
});

const keysIn = ({ records }: ShownList) => records.cards.items.value.map(({ itemKey }) => itemKey?.value?.value);
const dayIn = (days: number) => toLocalIso(new Date(Date.now() + days * 86_400_000)).slice(0, 10);

it.for([
  [{ renderDuePast: 0 }, ['today', 'later']],
  [{}, ['today', 'late', 'later']],
] as const)('a card with %j leads to the tasks %j', async ([flags, keys]) => {
  const due = { later: dayIn(3), late: dayIn(-1), today: dayIn(0), never: null };
  const rows = await Promise.all(
    Object.entries(due).map(([ActivityId, DueDate]) => sampleRecord('tasks', { ActivityId, DueDate })),
  );
  const page = Object.assign(new model.CollectionOfRows(), { rows });
  state.store.dispatch(actions.fetchHomePageCardDataSuccess('tasks', page));
  const homecard = { resource: 'tasks', ...flags };
  const list = await openHomeList(visit, { name: 'tasks', homecard }, () => {});
  list.start();
  await expect.poll(() => keysIn(list)).toEqual(keys);
});

it('finds notes by their encoded text, and adds to no record that the user may not change', async () => {
  const NoteTxt = FormattingService.getInstance().encodeBase64('Ask about CABLES');
  const items = [
    { NoteId: 1, NoteTxt },
    { NoteId: 2, NoteTxt: 'Nothing' },
  ];
  const open = async (UpdateFlag: boolean) => {
    const parentRow = await sampleRecord('accounts', { PartyId: 7, UpdateFlag, Note: { items } });
    const parameters = { objectName: 'accounts', childObject: { name: 'Note', isParentEdit: true }, parentRow };
    const list = await openChildItems(visit, parameters, () => {});
    list.start();
    return list;
  };
  const list = await open(true);
  expect([keysIn(list), list.canCreate?.value]).toEqual([[1, 2], true]);
  list.search?.('cables');
  await expect.poll(() => keysIn(list)).toEqual([1]);
  expect((await open(false)).canCreate?.value).toBe(false);
});
