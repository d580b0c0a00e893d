import { SimulatedPhone } from 'platform/simulated';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { offline, startCore } from 'vkcore';
import { placeDialogs } from '../dialogs/placeDialogs.ts';
import { tellOfDatabaseLoss } from './databaseLoss.ts';

it('tells the user only when changes may be lost', async () => {
  const runtime = startCore(await new SimulatedPhone().start());
  const host = document.createElement('div');
  document.body.append(host);
  placeDialogs(host);
  tellOfDatabaseLoss(runtime);
  const tell = runtime.read(offline.tellDatabaseLoss);
  tell({ keptWrites: 3, mayLackWrites: false });
  tell({ keptWrites: 2, mayLackWrites: true });
  await expect.element(page.getByText('could be kept: 2.')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'OK' }));
  await vi.waitFor(() =>
    expect(page.getByText('This phone has lost some data').query()?.checkVisibility()).toBeFalsy(),
  );
  host.remove();
  runtime.end();
});
