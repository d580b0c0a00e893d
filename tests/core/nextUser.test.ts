/*
 * Checks what remains on a phone when a user signs in again, when another user follows, and when
 * another tab interferes. Each test starts with a fresh connection to a company that also has Kim
 * as a user, and signs in as the default user first. It then leaves something behind, such as
 * preferences, usage entries, a report session or search results, and checks who gets it after the
 * next sign-in.
 */
import { DatabaseError } from 'platform';
import { beforeEach, expect, test, vi } from 'vitest';
import { actions, model, services, startCore, state, util, webstore } from 'vkcore';
import { asKim, seedWithKim } from './secondUser.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, LIST_VIEW } = util.Constants;

let signedIn: SignedInPhone;

beforeEach(async () => {
  signedIn = await connect(seedWithKim);
});

test('preferences and recently opened records are kept for the same user, and removed for another user', async () => {
  const preferences = services.LocalStoreUserPreferencesProvider.getInstance();
  const readAccounts = async () =>
    (
      await new services.DataManager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, 'default', 0, 5, remote)
    ).getRows();
  const readRemembered = async () => {
    await readAccounts();
    const opened = await new services.DataManager().getRecentSearches();
    return [preferences.getPreferences(), opened?.getRows().map((row) => row.getPrimaryKeyValue()) ?? []];
  };
  await signIn();
  const key = (await readAccounts())[3]?.getPrimaryKeyValue();
  preferences.setPreference('hiddenCards', ['Tasks']);
  await state.store.dispatch(actions.logRecentItem('accounts', key));
  await util.Utility.syncAndFlushAll();
  await signIn();
  expect(await readRemembered()).toEqual([{ hiddenCards: ['Tasks'] }, [key]]);

  await util.Utility.syncAndFlushAll();
  await signIn(asKim);
  expect(await readRemembered()).toEqual([{}, []]);
});

test("a sign-in that fails because another tab uses the database leaves its owner's data unchanged", async () => {
  const { phone } = signedIn;
  await signIn();
  const storedSettings = () => JSON.stringify(webstore.WebStoreFactory.getLocalStore().get('user_settings'));
  const before = storedSettings();
  const platform = await phone.start();
  // The spy must be in place before the core starts on this platform, so that opening the database
  // for Kim fails.
  vi.spyOn(platform.databases, 'open').mockRejectedValue(new DatabaseError('in-use', 'Another tab has it'));
  startCore(platform);
  // The sign-in wraps the database error, so the code is found on child.
  await expect(signIn(asKim)).rejects.toMatchObject({ child: { code: 'in-use' } });
  expect(storedSettings()).toBe(before);
});

test("a sign-in in another tab doesn't change the user of this tab", async () => {
  await signIn();
  const countPrivileges = () => services.AccessControlProvider.getInstance().getLocalUserAccess()?.privileges.length;
  const ownCount = countPrivileges();
  // Writes to the local store directly, as a sign-in in another tab would. This tab must go on
  // using the user and privileges that it already has.
  webstore.WebStoreFactory.getLocalStore().set('user_settings', { UserName: 'kim.lee' });
  webstore.WebStoreFactory.getLocalStore().set('user_access', { privileges: [] });
  expect(countPrivileges()).toBe(ownCount);
  const settings = services.UserSettingsProvider.getInstance();
  expect(settings.getLocalUserSettings()?.UserName).toBe('niamh.doyle');
  expect(await settings.isSentByOwner(asKim.authHeaders)).toBe(false);
});

test("a user's actions are never uploaded as those of the next user", async () => {
  const usage = services.UsageStatisticsProvider.getInstance();
  await signIn();
  await usage.syncToServer();
  // This entry is still waiting when Kim signs in, which is when it could be sent under the wrong
  // name.
  usage.logObjectUsage('what Niamh read', LIST_VIEW, model.UsageAction.READ);
  await signIn(asKim);
  usage.logObjectUsage('what Kim read', LIST_VIEW, model.UsageAction.READ);
  const uploads = () => signedIn.server.requests.to('POST /mobileRestApi/logs/:log');
  const name = await usage.getUserName();
  const uploadsOfKim = () => JSON.stringify(uploads().filter(({ body }) => JSON.stringify(body).includes(name)));
  // Each attempt syncs again until Kim's entry has arrived. The check for the other entry comes
  // afterwards, because it would pass trivially before anything was uploaded.
  await expect.poll(() => usage.syncToServer().then(uploadsOfKim)).toContain('what Kim read');
  expect(uploadsOfKim()).not.toContain('what Niamh read');
});

test('the next user runs reports in a new session', async () => {
  const run = () => services.BIProvider.getInstance().getBIReportRemote('/shared/Sales/Pipeline by stage');
  await signIn();
  await run();
  await signIn(asKim);
  await run();
  // One logon for each user: the second report must not reuse the session of the first.
  expect(signedIn.server.requests.to('GET /reportApi/wykSession/logon')).toHaveLength(2);
});

test("saved searches that GraphQL returned for one user aren't shown to the next", async () => {
  const withGraphQL = { enableGQL: true, graphQLApiKey: 'key of the test' };
  const find = () => services.DataBroker.getInstance().getSavedsearchMatchedList(['tasks'], 'my overdue tasks');
  await signIn(withGraphQL);
  // The search must find something for the first user, or the empty result for Kim would prove
  // nothing.
  expect(await find()).not.toEqual([]);
  await signIn({ ...asKim, ...withGraphQL });
  // The fault starts after the sign-in, which needs the server. From here on, a result could only
  // come from what the phone has kept.
  signedIn.server.fail({ on: '* /*', status: 500, times: Number.POSITIVE_INFINITY });
  expect(await find()).toEqual([]);
});
