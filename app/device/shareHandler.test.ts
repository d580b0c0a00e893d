/*
 * Checks on a simulated phone what the sharing functions hand to the share sheet, and that a
 * failure there still reaches the caller after it has been logged.
 */
import { expect, it } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { shareFiles, shareViaEmail } from './shareHandler.ts';

const app = useOfflineApp();

const offer = 'file:///data/offer.pdf';
const content = { title: 'Offer', text: 'As agreed' };

it('shares one or several files, also by email', async () => {
  await shareFiles(offer, 'Offer', 'As agreed');
  await shareViaEmail([offer, 'file:///data/terms.pdf'], 'Offer', 'As agreed', ['ann@c.ie']);
  // A single URL arrives as a list of one, and recipients belong to the mail entry alone.
  expect(app.phone.shareSheet.shared).toEqual([
    { ...content, files: [offer] },
    { ...content, files: [offer, 'file:///data/terms.pdf'], recipients: ['ann@c.ie'] },
  ]);
});

it('rejects if the phone fails to share', async () => {
  app.phone.fail('shareSheet.mail', new Error('No mail account'));
  await expect(shareViaEmail(offer, 'Offer', '')).rejects.toThrow('No mail account');
});
