/*
 * Checks the banners that report new records and converted leads, by reading the messages that
 * `PageMessages` shows. The first test calls the banner function directly and then runs the
 * banner's callback. The conversion tests subscribe to a key in the store and dispatch commit
 * actions for it, so the banner comes from the subscription.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { services, state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { clearMessages } from '../dialogs/dialogUtils.ts';
import { PageMessages } from '../dialogs/pageMessages.ts';
import { createNavigationTracker } from '../navigation/navigationTracker.ts';
import { VkRouter } from '../shell/router.ts';
import { commitPathSubscription, showRecordCreationToastBanner } from './toastBannerHelper.ts';

useOfflineApp();
const shown = () => PageMessages.getInstance().shown.value;

beforeEach(() => {
  vi.spyOn(services.AppSettingsProvider.getInstance(), 'getToastBannerSettings').mockResolvedValue({ enabled: true });
});

it('shows a single banner for a new record, even if the next screen reports the record again', async () => {
  const showToast = () => showRecordCreationToastBanner('Kerrigan', 'accounts', 100);
  await showToast();
  clearMessages();
  // Builds the same message id again, `accounts-100-Kerrigan was created.`, so a banner that is
  // still shown under it isn't joined by a second one.
  await showToast();
  expect(shown()).toMatchObject([{ message: 'Kerrigan was created.' }]);
  createNavigationTracker();
  const navigate = vi.spyOn(VkRouter.getInstance(), 'navigate');
  shown()[0]?.callback?.();
  expect(navigate.mock.calls).toMatchObject([['summary', { objectName: 'accounts', queryParams: { $key: 100 } }]]);
  expect(shown()).toEqual([]);
});

const methodName = 'convertLeadToOpty';

it.each([
  [{ type: 'CUSTOM_METHOD_SUCCESS', methodName }, 'confirmation', 'Ice plant is now an opportunity.'],
  [
    { type: 'CUSTOM_METHOD_ERROR', methodName, error: 'No budget' },
    'error',
    'Ice plant couldn’t be converted: No budget',
  ],
  [{ type: 'CUSTOM_METHOD_ERROR', methodName, error: '' }, 'error', 'Ice plant couldn’t be converted.'],
] as const)("reports the outcome of a lead's conversion: %o", async (outcome, severity, message) => {
  const { dispatch } = state.store;
  const key = 'list-1-commit';
  // Must precede the actions. Cutting off `row.` leaves `key`, the entry that they change.
  commitPathSubscription(`row.${key}`, 'Ice plant');
  PageMessages.getInstance().show({ message: '', messageId: 'convertLeadInProgress7', isToastBanner: true });
  dispatch({ type: 'COMMIT_LOADING', key, isLoading: true });
  dispatch({ type: 'COMMIT_SUCCESS', key });
  // `COMMIT_SUCCESS` names no method, so the subscription must keep waiting and leave the progress
  // banner alone.
  expect(shown()[0]?.messageId).toBe('convertLeadInProgress7');
  // The subscription ends itself at the first outcome, so the repeated one must not add a banner.
  for (let times = 0; times < 2; times++) dispatch({ ...outcome, key });
  await vi.waitFor(() => expect(shown()).toMatchObject([{ severity, message }]));
});
