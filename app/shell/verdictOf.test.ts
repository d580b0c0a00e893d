/*
 * Checks how the network and demo mode change the verdict on an empty result, and the failure
 * panel type that follows from it.
 */
import { expect, it } from 'vitest';
import { util, webstore } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { getFailurePanelType, verdictOf } from './verdictOf.ts';

const app = useOfflineApp();
const none = { stage: 'final', data: { rows: [] } } as const;
const readVerdicts = () => [verdictOf(none), getFailurePanelType()];

it('reports a missing connection only if the server could know more', () => {
  expect(readVerdicts()).toEqual(['unknown', 'erroroffline']);
  expect(verdictOf(none, true)).toBe('empty');
  // Demo mode makes emptiness conclusive while the phone is still offline. It is switched off
  // before going online, so the last expectation depends on the network alone.
  webstore.WebStoreFactory.getLocalStore().set(util.Constants.IN_DEMO_MODE, 'true');
  expect(readVerdicts()).toEqual(['empty', 'error']);
  webstore.WebStoreFactory.getLocalStore().set(util.Constants.IN_DEMO_MODE, 'false');
  app.phone.network.goOnline();
  expect(readVerdicts()).toEqual(['empty', 'error']);
});
