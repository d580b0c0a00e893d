/*
 * Runs a small record screen through the router and writes everything that happens to it into the
 * shared list `calls`, so that the first test can compare the whole order of opening, resetting
 * and following. The second test uses a `ScreenVisit` on its own, without router or screen, to see
 * how it bundles updates of the store.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, services, state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { RecordScreen } from './recordScreen.ts';
import { ScreenVisit } from './screenVisit.ts';

const calls: string[] = [];

class Summary extends RecordScreen<'summary', { scrolled: number }> {
  protected override async open(visit: ScreenVisit): Promise<void> {
    const { objectName, scrolled = 0 } = this.routerState;
    calls.push(`open ${objectName} at ${scrolled}`);
    // Only changes are reported, not the value at the start: the expected calls have no entry
    // "offline: false".
    visit.follow(
      ({ common }) => common.isOffline,
      (isOffline) => calls.push(`${objectName} offline: ${isOffline}`),
    );
    // Rejects when the visit is already following the store, so the error state and the end of the
    // visit are checked together.
    if (objectName === 'unknown') throw new Error('It has no layout');
  }

  /**
   * Runs before `routerState` is replaced, so the 200 goes to the state that the user leaves. When
   * they come back, `open` reads it in place of the default 0.
   */
  protected override close(): void {
    this.routerState.scrolled = 200;
  }

  /**
   * Having this method is what makes `connected` subscribe to the router's state ID, and so lets
   * one instance serve several records.
   */
  protected override reset(): void {
    calls.push('reset');
  }
}

const app = useOfflineApp();
let router: VkRouter;

beforeEach(() => {
  calls.length = 0;
  app.runtime.provide(screenLoader, async () => ({ view: '', ViewModel: Summary }));
  vi.spyOn(services.DeviceInfoProvider.getInstance(), 'isOffline').mockReturnValue(false);
  router = VkRouter.getInstance();
});

afterEach(() => vi.restoreAllMocks());

it('reuses a screen for the next record, and restores its position when the user goes back', async () => {
  let screen: Summary | undefined;
  app.runtime.provide(screenLoader, async () => ({
    view: '',
    ViewModel: class extends Summary {
      constructor(parameters: ConstructorParameters<typeof Summary>[0]) {
        super(parameters);
        screen = this;
      }
    },
  }));
  await router.navigate('summary', { objectName: 'accounts' });
  // The screen begins its work here, not in the constructor. Without a view there is no page, so
  // focus isn't tracked.
  screen?.connected();
  await router.navigate('summary', { objectName: 'unknown' });
  await vi.waitFor(() => expect(screen?.renderState.value).toBe('error'));
  await router.goBack();
  // Only the current visit may report this. The one for "unknown" ended when the user went back,
  // or its line would appear too.
  state.store.dispatch(actions.networkStateUpdate(true));
  screen?.disconnected();
  // Comes after the visit has ended, and so must add nothing to `calls`.
  state.store.dispatch(actions.networkStateUpdate(false));
  expect(calls).toEqual([
    'open accounts at 0',
    'reset',
    'open unknown at 0',
    'reset',
    'open accounts at 200',
    'accounts offline: true',
  ]);
  expect(screen?.renderState.value).toBe('');
});

it('redraws once per frame, however many lists of values arrive', async () => {
  const visit = new ScreenVisit('1');
  const names = Array.from({ length: 60 }, (_, at) => `Code${at}`);
  const drawn: number[] = [];
  const fields = names.map((name) => ({ name, rawDisplayType: 'text', showLabel: true, hidden: false }));
  visit.followLists('accounts', fields, (arrived) => drawn.push(arrived.length));
  // All 60 lists arrive within one synchronous loop, so a single callback with 60 entries is
  // expected. A callback per list would fill `drawn` with 60 numbers, which never equals `[60]`.
  for (const name of names) state.store.dispatch(actions.fetchLovSuccess('accounts', name, [], null, null));
  await vi.waitFor(() => expect(drawn).toEqual([names.length]));
  visit.end();
});
