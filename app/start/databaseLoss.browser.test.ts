/*
 * Sends two loss reports to the provided handler and expects an alert with the second one's count,
 * which closes on OK.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { offline } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { alertOnDatabaseLoss } from './databaseLoss.ts';
import { placeDialogs } from './placeDialogs.ts';

const app = useOfflineApp();

it('informs the user only if changes may be lost', async () => {
  const host = document.createElement('div');
  document.body.append(host);
  placeDialogs(host);
  alertOnDatabaseLoss(app.runtime);
  const reportLoss = app.runtime.read(offline.reportDatabaseLoss);
  reportLoss({ keptWrites: 3, mayHaveLostWrites: false });
  // The first report ends at the handler's early return. The counts 3 and 2 differ, so the text
  // shows which report was used.
  reportLoss({ keptWrites: 2, mayHaveLostWrites: true });
  await expect.element(page.getByText('recovered: 2.')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'OK' }));
  await vi.waitFor(() =>
    expect(page.getByText('Some data on this device was lost').query()?.checkVisibility()).toBeFalsy(),
  );
  host.remove();
});
