/*
 * Drives the router through navigation, going back, failed loads and an expired session, with
 * small view models in place of the screens. Before each test, the hooks for loading and reporting
 * are replaced, and the router shows the login and then `home`. The view models record state ids
 * in `states`, which `getShownScreen` reads from the shared `module`. So a reused screen shows up
 * with several ids, and a recreated one with just its own.
 */
import type { ModuleViewModel } from 'kxs/kxmodule';
import { observable } from 'kxs/kxobservable';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, model, sessionExpired, state } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import type { PageModule } from './pageModule.ts';
import { type MissingScreen, reportMissingScreen, type ScreenParameters, VkRouter } from './router.ts';
import { type Screen, screenLoader } from './screens.ts';

/** Records the ids of the states that it has shown. */
class Visited implements ModuleViewModel {
  readonly states: string[];

  constructor({ router }: ScreenParameters) {
    // The router makes a state current before it creates the screen, so this is already the id of
    // the new state.
    this.states = [router.getCurrentStateId()];
  }

  dispose(): void {}
}

// The router reuses screens that subscribe to the state id.
class Following extends Visited {
  constructor(parameters: ScreenParameters) {
    super(parameters);
    parameters.router.getStateParams().stateId.subscribe((id) => this.states.push(id));
  }
}

const accounts = { objectName: 'accounts' };
const simpleScreen: Screen = { view: '', ViewModel: Visited };
/**
 * Replaced each time the calendar starts to load. That happens during the call of `navigate` or
 * `goBack`, so the new function is ready before their promise settles.
 */
let finishCalendar = () => {};

const screens: Readonly<Record<string, () => Promise<Screen | undefined>>> = {
  usage: async () => undefined,
  edit: () => Promise.reject(new Error('No network')),
  summary: async () => ({ view: '', ViewModel: Following }),
  calendar: () =>
    new Promise((resolve) => {
      finishCalendar = () => resolve(simpleScreen);
    }),
};

const app = useOfflineApp();
let router: VkRouter;
const missingScreens: MissingScreen[] = [];
const module = observable<PageModule>({ view: '' });
const getShownScreen = () => [module.value.currentViewName, Reflect.get(module.value.viewModel ?? {}, 'states')];

beforeEach(async () => {
  app.runtime.provide(reportMissingScreen, (reason) => missingScreens.push(reason));
  // Has to be in place before `loadModule`, which requests the login at once. Names without an
  // entry in `screens` get `simpleScreen`.
  app.runtime.provide(screenLoader, async (name) => (screens[name] ? screens[name]() : simpleScreen));
  router = VkRouter.getInstance();
  await router.loadModule(module);
  // `home` is a root, so it replaces the login in the trail, and the tests start at depth 0.
  await router.navigate('home');
});

afterEach(() => {
  missingScreens.length = 0;
});

it("releases data of states that users can't return to, even if the data arrives late", async () => {
  const storeAnswer = (key: string) =>
    state.store.dispatch(actions.fetchObjectsSuccess(key, new model.CollectionOfRows(), { objectName: 'accounts' }));
  const keysAfterRelease = () => {
    router.releaseDroppedStates();
    return Object.keys(state.store.getState().list);
  };
  await router.navigate('list', accounts);
  const list = router.getCurrentStateId();
  // If `list` is `list-3`, the last key is `list-30`. It starts with the same characters but
  // belongs to another state, so it must survive the release of `list-3`, while `list-3-news` must
  // not.
  for (const key of ['reports', list, `${list}-news`, `${list}0`]) storeAnswer(key);
  await router.navigate('summary', accounts);
  expect(keysAfterRelease()).toEqual(['reports', list, `${list}-news`, `${list}0`]);
  await router.navigate('home');
  expect(keysAfterRelease()).toEqual(['reports', `${list}0`]);
  // An answer that comes after the release is stored again. The router keeps the ids of released
  // states, so the next release removes it too.
  storeAnswer(list);
  expect(keysAfterRelease()).toEqual(['reports', `${list}0`]);
});

it('restores the id and the stored parameters of a state when the user goes back', async () => {
  await router.navigate('list', accounts);
  const list = router.getCurrentStateId();
  router.localStore.set(list, { objectName: 'accounts', scrolled: 200 });
  await router.navigate('summary', accounts);
  expect(router.localStore.get(router.getCurrentStateId())).toEqual({ objectName: 'accounts' });
  const summary = router.getCurrentStateId();

  await router.goBack();
  expect(getShownScreen()).toEqual(['list', [list]]);
  expect(router.localStore.get(list)).toMatchObject({ scrolled: 200 });
  expect(router.localStore.get(summary)).toBeUndefined();
  await router.goBack();
  expect([await router.goBack(), router.getCurrentStateName(), router.depth]).toEqual([false, 'home', 0]);
});

it('reuses a screen that subscribes to the state id, and recreates all others', async () => {
  await router.navigate('summary', accounts);
  const { viewModel } = module.value;
  const first = router.getCurrentStateId();
  await router.navigate('summary', accounts);
  const second = router.getCurrentStateId();
  await router.goBack();
  expect(module.value.viewModel).toBe(viewModel);
  expect(getShownScreen()).toEqual(['summary', [first, second, first]]);

  await router.navigate('list', accounts);
  await router.navigate('list', accounts);
  expect(getShownScreen()).toEqual(['list', [router.getCurrentStateId()]]);
});

it.each<['usage' | 'edit', MissingScreen]>([
  ['usage', 'unbuilt'],
  ['edit', 'unloaded'],
])('stays on the current screen when "%s" is %s, and notifies the user', async (name, reason) => {
  const before = [router.getCurrentStateId(), ...getShownScreen()];
  expect(await router.navigate(name, accounts)).toBe(false);
  // Loading fails before the router leaves the current screen, so only the trail has to be
  // restored.
  expect([router.getCurrentStateId(), ...getShownScreen()]).toEqual(before);
  expect([missingScreens, await router.settled]).toEqual([[reason], false]);
});

it('leaves a screen before it creates the next one, and recreates the previous screen if that fails', async () => {
  const steps: string[] = [];
  class Logged extends Visited {
    readonly #name = router.getCurrentStateName();

    constructor(parameters: ScreenParameters) {
      super(parameters);
      steps.push(`make ${this.#name}`);
      // Throws a `SyntaxError`. Since the screen has loaded by then, it is still reported as
      // "unloaded", not "damaged".
      if (this.#name === 'calendar') JSON.parse('');
    }

    leave(): void {
      steps.push(`leave ${this.#name}`);
    }
  }
  app.runtime.provide(screenLoader, async () => ({ view: '', ViewModel: Logged }));
  await router.navigate('list', accounts);
  const list = router.getCurrentStateId();
  expect(await router.navigate('calendar', accounts)).toBe(false);
  // There is no `leave calendar`, because a view model whose constructor throws never becomes the
  // shown one. The trail is restored first, so the last screen is created under the name and id of
  // `list`.
  expect(steps).toEqual(['make list', 'leave list', 'make calendar', 'make list']);
  expect([missingScreens, ...getShownScreen()]).toEqual([['unloaded'], 'list', [list]]);
});

it('shows the screen that was requested last, and can go back to one that loaded too late', async () => {
  const first = router.navigate('calendar', accounts);
  await router.navigate('list', accounts);
  finishCalendar();
  // The late calendar counts as a success without being shown: its visit is no longer the current
  // one, but it's still in the trail.
  expect([await first, ...getShownScreen()]).toEqual([true, 'list', [router.getCurrentStateId()]]);
  const back = router.goBack();
  finishCalendar();
  expect([await back, getShownScreen()[0]]).toEqual([true, 'calendar']);
});

it('asks the user only once to sign in again, however many requests the server rejects', async () => {
  let signIn = () => {};
  const handleAuthenticationException = vi.fn(() => new Promise<void>((resolve) => (signIn = resolve)));
  router.initialiseRouteGuard({ handleAuthenticationException });
  sessionExpired.current();
  sessionExpired.current();
  expect(handleAuthenticationException).toHaveBeenCalledOnce();
  signIn();
  await vi.waitFor(() => {
    // The router asks again only once its wait for the guard has ended, shortly after `signIn`.
    // Until then these calls are ignored, so repeating them doesn't raise the count.
    sessionExpired.current();
    expect(handleAuthenticationException).toHaveBeenCalledTimes(2);
  });
  signIn();
  await router.navigate('login');
  sessionExpired.current();
  expect(handleAuthenticationException).toHaveBeenCalledTimes(2);
});
