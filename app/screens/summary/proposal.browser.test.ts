/*
 * Tests Proposal with an app that starts offline and a sample order whose address contains the
 * sign-in path. The download itself is replaced by a spy, so the tests can check which address is
 * requested, and what reaches the share sheet.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { Runtime, services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { Proposal } from './proposal.ts';

const address = 'https://crm.test/orders/7.pdf';

const app = useOfflineApp();

async function openProposal() {
  const visit = new ScreenVisit('order');
  // Runs even if an expectation fails, so neither the spies nor the visit reach the next test.
  onTestFinished(() => {
    vi.restoreAllMocks();
    visit.end();
  });
  // Puts the sign-in path before "orders", so that Proposal has to remove it to get `address`
  // again.
  const ProposalUrl = address.replace('orders', 'sso/saml_request.jsp?RelayState=orders');
  const order = await sampleRecord('salesOrders', { OrderNumber: '12/7', ProposalUrl });
  const provider = await services.UrlDownloadProvider.getInstance();
  return { provider, proposal: new Proposal(visit, () => order) };
}

it('emails the document with a descriptive file name, and keeps no copy', async () => {
  const { provider, proposal } = await openProposal();
  app.phone.network.goOnline();
  // The provider may notice the connection a moment later, and Proposal does nothing but show an
  // alert while offline.
  await vi.waitFor(() => expect(services.DeviceInfoProvider.getInstance().isOnline()).toBe(true));
  const { files } = Runtime.current.platform;
  // The spy downloads nothing, so the file that it names has to be written here.
  await files.write({ root: 'data', path: 'kept' }, 'Boat');
  const file = { localUrl: 'file:///data/kept', size: 4, type: 'application/pdf' };
  const fetchUrl = vi.spyOn(provider, 'fetchUrl').mockResolvedValue(file);
  const sharing = proposal.fetchProposalDocumentFile('shareAction');
  // The first call is still running and has already set `showSaveProgress`, so this one returns
  // without a second request.
  await proposal.fetchProposalDocumentFile('shareAction');
  await sharing;
  expect(fetchUrl.mock.calls).toEqual([[address]]);
  const [mail] = app.phone.shareSheet.shared;
  expect(mail).toMatchObject({
    title: 'subject : Proposal Document',
    files: ['file:///temp/Proposal%2012-7.pdf'],
  });
  expect(await files.list({ root: 'temp', path: '' })).toEqual([]);
  expect(proposal.showSaveProgress.peek()).toBe(false);
});

it('requests nothing while the phone is offline', async () => {
  const { provider, proposal } = await openProposal();
  const fetchUrl = vi.spyOn(provider, 'fetchUrl');
  await proposal.fetchProposalDocumentFile('downloadAction');
  expect(fetchUrl).not.toHaveBeenCalled();
});
