import { expect, it } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { shareFiles, shareViaEmail } from './shareHandler.ts';

const app = useOfflineApp();

const offer = 'file:///data/offer.pdf';
const content = { title: 'Offer', text: 'As agreed' };

it('hands over one file or several, also by mail', async () => {
  await shareFiles(offer, 'Offer', 'As agreed');
  await shareViaEmail([offer, 'file:///data/terms.pdf'], 'Offer', 'As agreed', ['ann@c.ie']);
  expect(app.phone.shareSheet.shared).toEqual([
    { ...content, files: [offer] },
    { ...content, files: [offer, 'file:///data/terms.pdf'], recipients: ['ann@c.ie'] },
  ]);
});

it('lets its caller know when the phone could not do it', async () => {
  app.phone.fail('shareSheet.mail', new Error('No mail account'));
  await expect(shareViaEmail(offer, 'Offer', '')).rejects.toThrow('No mail account');
});
