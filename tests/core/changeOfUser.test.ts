/*
 * Signs in one user after another on the same phone and checks that neither data nor pending
 * changes pass between them. The critical moments are made with `holdAnswer`: a request starts for
 * the first user, its answer is held while the user changes, and then it is released.
 * `lateAnswers` lists the kinds of data that go through this, each with a way to request it and a
 * way to look for it afterwards. The last test does the same with a save, which must still reach
 * the server under its own user.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { actions, model, offline, services, settlingTime, state, util } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { asKim, seedWithKim } from './secondUser.ts';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const withGraphQL = { enableGQL: true, graphQLApiKey: 'key of the test' };
const PartyId = 300100000000001;

let signedIn: SignedInPhone;

// Every test gets a new connection, so nothing stored for a user in one test can affect the next.
beforeEach(async () => {
  signedIn = await connect(seedWithKim);
});

test.for([{}, withGraphQL])(
  "a user who loses the connection during sign-in doesn't find the previous user's saved searches: %j",
  async (properties) => {
    const find = () => services.DataBroker.getInstance().getSavedsearchMatchedList(['tasks'], 'my overdue tasks');
    const { runtime, phone } = signedIn;
    await signIn(properties);
    // Proves that the search exists for the first user; otherwise, the empty result below would
    // mean nothing.
    expect(await find()).not.toEqual([]);
    const settings = holdAnswer(runtime, 'GET', '/userSettings');
    const start = signIn({ ...asKim, ...properties });
    await settings.arrived;
    // The network is cut before the answer is released. The second user's sign-in gets that far,
    // but can't load anything afterwards.
    phone.network.goOffline();
    settings.release();
    await start;
    expect(await find()).toEqual([]);

    phone.network.goOnline();
    await signIn(properties);
    phone.network.goOffline();
    // Back with the first user, the search must be found again, even offline.
    expect(await find()).not.toEqual([]);
  },
);

/**
 * With `local`, this shows what the current user can find on the phone; with `remote`, what the
 * server has. It returns undefined if there is no such account.
 */
async function readAccount(source: typeof local | typeof remote): Promise<model.Row | undefined> {
  const page = [DETAIL_VIEW, ['default'], { PartyId }, '', 0, 1, source] as const;
  return (await new services.DataManager().fetchObjects('accounts', ...page)).getRows()[0];
}

async function openAccount(): Promise<model.Row> {
  const row = await readAccount(remote);
  if (!row) throw new Error('The account is missing');
  return row;
}

/**
 * One kind of data whose answer may come too late. The test calls `request` as the first user and
 * `find` as the second, both with the row that the first user opened.
 */
interface LateAnswer {
  /** Part of the request's address. */
  readonly address: string;
  request(row: model.Row): Promise<unknown>;
  /** Looks for the answer in the app. Returns a falsy value if it was discarded. */
  find(row: model.Row): unknown;
}

/**
 * These are functions because the tests need the instances both before and after the change of
 * user.
 */
const records = () => offline.PersistenceManager.getInstance();
const attachments = () => services.AttachmentsProvider.getInstance();
const companyOf = (row: model.Row) => String(row.get('LumafactCompanyId'));
/**
 * The last word of this address is what the `address` of the list of values below looks for.
 */
const choicesUrl = 'https://crm.test/crmRestApi/resources/latest/lookups?finder=LookupsByType;LookupType=UNUSED';
const fileOf = (row: model.Row) => String(row.getChildRow('Attachment', 0)?.AttachedDocumentId);

const lateAnswers: Readonly<Record<string, LateAnswer>> = {
  'a record': { address: '/accounts?', request: () => readAccount(remote), find: () => readAccount(local) },
  'a record that is read again': {
    address: `/accounts/${PartyId}`,
    // The fetched row is put into the cache in a second step. As the answer is released only after
    // the change of user, that step runs when the next user is already signed in.
    request: async (row) => {
      const fresh = await new services.RemoteDataProvider().refetchObject(row);
      await new services.DataManager().addRowToCache(fresh);
    },
    find: () => readAccount(local),
  },
  'a page of children': {
    address: '/child/Note',
    // Works on a copy of the row that claims to have no notes loaded but more on the server, so
    // that the first page has to be requested. The original row stays as it was.
    request: (row) => {
      const shown = new model.Row(row.getDefinition(), {
        ...row.getCurrentValues(),
        Note: { items: [], hasMore: true },
      });
      return new services.DataManager().fetchSortedChildObects('Note', shown, undefined, remote, 0, 5);
    },
    // Takes the first element, because even an empty list would be truthy.
    find: async (row) =>
      (await new services.LocalDataProvider().getLargeChildObjectList(row, 'Note', 'accounts', undefined, false))[0],
  },
  'a list of values': {
    address: 'UNUSED',
    request: () => services.LOVDataProvider.getInstance().getLovByUrlFromRemote(choicesUrl),
    find: async () => {
      // The list is stored in the background, which takes less time than these reads.
      for (const _ of [0, 1]) await readAccount(local);
      return services.LOVDataProvider.getInstance().getLovByUrl(choicesUrl);
    },
  },
  'a file': {
    address: 'FileContents',
    request: async (row) => (await attachments()).getAttachmentFromRemote('accounts', row, fileOf(row)),
    find: async (row) => (await attachments()).getAttachmentFromLocal(fileOf(row), 'accounts'),
  },
  'company news': {
    address: '/signals',
    request: (row) => services.LumafactProvider.getInstance().getLumafactDataRemote([companyOf(row)]),
    find: async (row) => (await services.LumafactProvider.getInstance().getLumafactLocal(companyOf(row))).entries,
  },
  'a feed': {
    address: '/history',
    request: async () => {
      await util.Utility.isHalcyneAvailable();
      await state.store.dispatch(actions.fetchFeedsHistoryRemote(PartyId, { objectName: 'accounts' }));
    },
    find: () => state.store.getState().feeds[PartyId]?.history?.data,
  },
};

test.for(Object.entries(lateAnswers))('the next user never gets a late answer with %s', async ([, lateAnswer]) => {
  await signIn();
  // Gives the account a file, since the case that downloads one needs its id.
  const tempFileName = await (await attachments()).storeAttachmentBlob(new File(['Offer'], 'a.txt'));
  await (await attachments()).prepareAttachmentsForCommit(
    [{ path: '', name: 'a.txt', tempFileName }],
    [await openAccount()],
  );
  // Read again after the upload, so that the row includes the new attachment.
  const row = await openAccount();
  const answer = holdAnswer(signedIn.runtime, 'GET', lateAnswer.address);
  // `allSettled` accepts a failed request too: the app may reject it once its user is gone, and
  // only what `find` returns matters.
  const requesting = Promise.allSettled([lateAnswer.request(row)]);
  await answer.arrived;
  await util.Utility.syncAndFlushAll();
  await signIn(asKim);
  // By now the second user is signed in, so whatever the app stores from this answer would end up
  // in the wrong session.
  answer.release();
  await requesting;
  expect(await lateAnswer.find(row)).toBeFalsy();
});

// Combines both fates of the answer with both ways to change users: signing out first, or signing
// in directly over the old session.
test.for([
  ['comes', true],
  ['is lost', true],
  ['comes', false],
  ['is lost', false],
] as const)(
  'a save belongs to its user even if its answer %s while another user signs in (signs out first: %s)',
  async ([answerFate, signsOut]) => {
    const { runtime, server, handler } = signedIn;
    const updates = 'PATCH /crmRestApi/*';
    const pendingWrites = async () => (await records()).getPendingTransactionQ();
    runtime.provide(settlingTime, 0);
    await signIn();
    const row = await openAccount();
    row.put('NextStep', 'Call');
    // The server drops the change without applying it, twice, so it can arrive only if the app
    // keeps it and sends it again.
    if (answerFate === 'is lost') server.fail({ on: updates, drop: 'before the work', times: 2 });
    // The spy still passes requests on. It records them from before the save to the end, including
    // any that are repeated.
    const requests = vi.spyOn(runtime.platform.http, 'request');
    const answer = holdAnswer(runtime, 'PATCH', '/accounts/');
    const saving = state.store.dispatch(actions.commitRow('screen', { objectName: 'accounts' }, row));
    await answer.arrived;
    // Started without waiting, because the sign-in might itself wait for the held answer, which
    // would then never be released.
    const userChange = (async () => {
      if (signsOut) await util.Utility.syncAndFlushAll();
      await signIn(asKim);
    })();
    // The sign-in may wait for the answer. If it doesn't, it ends well before this loop does.
    for (let attempt = 0; attempt < 100; attempt++)
      await Promise.race([userChange, handler.getUserInfoControl().catch(() => {})]);
    answer.release();
    await Promise.all([saving, userChange]);
    // The second user must see neither the first user's account on the phone nor a pending write.
    expect([await readAccount(local), await pendingWrites()]).toEqual([undefined, []]);

    await signIn();
    // Runs the queue before each look, until the server has the new value and nothing is pending.
    const sendAndRead = async () => {
      await state.store.dispatch(actions.processPendingTransactionQ());
      return [(await openAccount()).get('NextStep'), await pendingWrites()];
    };
    await expect.poll(sendAndRead).toEqual(['Call', []]);
    const sent = requests.mock.calls.filter(([{ method }]) => method === 'PATCH');
    // Searching the whole text of the calls finds the header wherever it is. Changes must carry
    // the first user's authorization and never the second's, even if they were sent during the
    // other session.
    expect(JSON.stringify(sent)).toContain(signInHeaders.Authorization);
    expect(JSON.stringify(sent)).not.toContain(asKim.authHeaders.Authorization);
  },
);
