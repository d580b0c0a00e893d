import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Runtime, services, state } from 'vkcore';
import { sampleRecord, startOffline } from '../../navigation/sampleRecord.ts';
import PendingSyncViewModel from './viewModel.ts';
import type { QueuedWrite } from './waitingChange.ts';

let runtime: Runtime;
beforeEach(async () => {
  runtime = await startOffline();
});
afterEach(() => {
  vi.restoreAllMocks();
  runtime.end();
});

test('a refused change can be mended, tried again or taken back, and all are tried again without a question', async () => {
  const row = await sampleRecord('accounts', { OrganizationName: 'Adare Creamery' });
  const waiting = (seqNo: number, transactionStatus: string): QueuedWrite => ({
    seqNo,
    transactionStatus,
    type: 'u',
    objectType: 'accounts',
    primaryKey: seqNo,
    row,
  });
  // The server may have it: trying again by the way could double it.
  const unsure = { ...waiting(10, 'failed'), type: 'c', tryCount: 1 };
  const data = [waiting(4, 'pending'), waiting(7, 'failed'), waiting(8, 'conflict'), waiting(9, 'pending'), unsure];
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  const screen = new PendingSyncViewModel();
  screen.connected();
  const offered = screen.ptqData.value.map(({ contextualActions }) => contextualActions.map(({ name }) => name));
  expect(offered).toEqual([
    ['cancelSync'],
    ['edit', 'retrySync', 'cancelSync'],
    ['retrySync', 'cancelSync'],
    ['cancelSync'],
    ['edit', 'retrySync', 'cancelSync'],
  ]);

  const processor = services.PendingTransactionProcessor.prototype;
  const retry = vi.spyOn(processor, 'retryPTQEntry').mockResolvedValue(true);
  const [tryAll = null] = screen.pageContextualActions;
  screen.pageContextualActionSelection(tryAll);
  expect(retry.mock.calls).toEqual([[4], [7], [9]]);
  screen.disconnected();
});
