/*
 * Follows one pending file through changes of user on the same phone. The owner attaches it
 * offline, and signing out and the next sign-in both meet a keychain that fails. The next user
 * then works and sends their queue, and the owner returns twice. The file must stay on the phone,
 * be hidden from the next user and reach the server exactly once.
 */
import { sampleSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { offline, services, util } from 'vkcore';
import { connect, signIn } from './support.ts';

const [niamh] = sampleSeed.users;
const kim = { name: 'kim', password: 'perch', settings: { ...niamh?.settings, UserName: 'kim' } };
const asKim = { userName: kim.name, authHeaders: { Authorization: `Basic ${btoa('kim:perch')}` } };
const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;

test('a pending file is sent once for its owner, but not for the next user or while the keychain fails', async () => {
  const { phone, runtime, server } = await connect({
    ...sampleSeed,
    users: [...sampleSeed.users, { ...niamh, ...kim }],
  });
  const send = () => offline.PendingTransactionProcessor.getInstance().process();
  const hasPendingWrites = async () => (await offline.PersistenceManager.getInstance()).hasWaitingWrites();
  // Finds uploads by the Base64 form of the file's content in the request body. The optional call
  // covers requests without a body, for which JSON.stringify returns undefined.
  const fileUploads = () =>
    server.requests.to('* /crmRestApi/*').filter(({ body }) => JSON.stringify(body)?.includes(btoa('Offer')));
  await signIn();
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: 300100000000001 }, undefined, 0, 1] as const;
  const accounts = (await new services.DataManager().fetchObjects(...request, remote)).getRows();
  const provider = await services.AttachmentsProvider.getInstance();
  await runtime.platform.files.write({ root: 'temp', path: 'offer.txt' }, 'Offer');
  const files = [{ path: 'content://documents/temp/offer.txt', name: 'Offer.txt' }];
  phone.network.goOffline();
  await provider.copyAttachmentsForSharing(files);
  await provider.prepareAttachmentsForCommit(files, accounts);

  // The fault is set once for the sign-out and again for the sign-in that follows.
  phone.fail('keychain.add', new Error('Locked'));
  await expect(util.Utility.syncAndFlushAll()).rejects.toThrow('keychain');
  phone.fail('keychain.add', new Error('Locked'));
  phone.network.goOnline();
  await expect(signIn(asKim)).rejects.toThrow();
  // The write is still there, and nothing was sent while the keychain failed.
  expect([await hasPendingWrites(), fileUploads()]).toEqual([true, []]);

  await signIn(asKim);
  await send();
  const uploads = await runtime.platform.files.list({ root: 'data', path: 'attachmentUploadTempStore' });
  expect([await hasPendingWrites(), fileUploads(), uploads]).toEqual([false, [], []]);

  // The second round of signing out and in shows that the upload isn't repeated: still a single
  // request, answered with 200.
  await util.Utility.syncAndFlushAll();
  await signIn();
  await util.Utility.syncAndFlushAll();
  await signIn();
  await send();
  expect([await hasPendingWrites(), fileUploads()]).toMatchObject([false, [{ status: 200 }]]);
});
