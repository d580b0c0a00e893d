/*
 * Tests the store through the public entry point of the core, on a simulated phone. Each test gets
 * a new runtime and so a new state, while the `store` constant stays the same. The tests cover
 * notification of listeners and followers, function actions, logging in the middleware, and the
 * change from one runtime to the next.
 */
import { SimulatedPhone } from 'platform/simulated';
import { applyMiddleware, legacy_createStore as createStore } from 'redux';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { actions, type Runtime, services, startCore, state } from 'vkcore';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { ActionUsageLogger } from '../usage/actionUsageLogger.ts';
import { middleware } from './middleware.ts';
import { rootReducer } from './rootReducer.ts';

/**
 * Can be shared by all tests, because it looks up the store of the current runtime on each use.
 */
const { store } = state;
let phone: SimulatedPhone;
let runtime: Runtime;

beforeEach(async () => {
  phone = new SimulatedPhone();
  runtime = startCore(await phone.start());
});

afterEach(() => {
  vi.restoreAllMocks();
  // Ends whichever runtime is current, since one test replaces the variable with a second runtime.
  runtime.end();
});

it('notifies listeners of each change until they unsubscribe', () => {
  const events: unknown[] = [];
  const unsubscribe = store.subscribe(() => events.push(store.getState().common.isOffline));
  store.dispatch(actions.networkStateUpdate(true));
  store.dispatch(actions.networkStateUpdate(false));
  unsubscribe();
  // Comes after unsubscribing, so it must not add a third event.
  store.dispatch(actions.networkStateUpdate(true));
  expect(events).toEqual([true, false]);
});

it('notifies followers only when their selected value changes, even if the listener throws', () => {
  // Replaces the error log, since the follower below throws on purpose.
  vi.spyOn(VKCoreLogger.getLogger(), 'error').mockReturnValue();
  const events: unknown[] = [];
  const unsubscribe = state.follow(
    ({ common }) => common.isOffline,
    (isOffline) => {
      events.push(isOffline);
      throw new Error('The screen has gone');
    },
  );
  store.dispatch(actions.networkStateUpdate(true));
  // Changes the state but not the selected value, so it must not add a second true to the events.
  store.dispatch(actions.demoModeStateUpdate(true));
  store.dispatch(actions.networkStateUpdate(false));
  unsubscribe();
  store.dispatch(actions.networkStateUpdate(true));
  expect(events).toEqual([true, false]);
});

it('notifies the other followers when one of them throws while selecting', () => {
  vi.spyOn(VKCoreLogger.getLogger(), 'error').mockReturnValue();
  const onEvent = vi.fn();
  // Lets the selector work while both followers register, and fail only when the action is
  // dispatched. The failing follower registers first, so that its error comes before the other
  // one's turn.
  let isClosed = false;
  state.follow(
    ({ common }) => {
      if (isClosed) throw new Error('The screen has gone');
      return common.isOffline;
    },
    () => {},
  );
  state.follow(({ common }) => common.isOffline, onEvent);
  isClosed = true;
  store.dispatch(actions.networkStateUpdate(true));
  expect(onEvent).toHaveBeenCalledExactlyOnceWith(true);
});

it('returns the result of a function action, and logs only the plain actions that it dispatches', async () => {
  const logAction = vi.spyOn(ActionUsageLogger.getInstance(), 'logAction');
  const result = store.dispatch(async (dispatch, getState) => {
    // Delays the inner dispatch until the outer one has returned its promise.
    await Promise.resolve();
    dispatch(actions.demoModeStateUpdate(true));
    return getState().common.isInDemoMode;
  });
  expect(result).toBeInstanceOf(Promise);
  expect(await result).toBe(true);
  // Expects a single call with the plain action. The function itself must not reach the usage
  // logger.
  expect(logAction.mock.calls).toEqual([[actions.demoModeStateUpdate(true)]]);
});

it('changes the state even if the usage logger fails, and logs the failure once', () => {
  vi.spyOn(ActionUsageLogger.getInstance(), 'logAction').mockImplementation(() => {
    throw new Error('No room');
  });
  const logged = vi.spyOn(VKCoreLogger.getLogger(), 'error').mockReturnValue();
  store.dispatch(actions.demoModeStateUpdate(true));
  expect(store.getState().common.isInDemoMode).toBe(true);
  expect(logged).toHaveBeenCalledOnce();
});

// Each row holds the level, the value of the global `process`, and the expected arguments of each
// `console.log` call. The first row expects one call with one argument.
it.each([
  ['production', globalThis.process, [['REGISTER_DEVICE_TOKEN_SUCCESS']]],
  ['development', globalThis.process, []],
  ['production', undefined, []],
])(
  'prints action types only in production, and only with a process environment: %s',
  (level, process, printedTypes) => {
    const log = vi.spyOn(console, 'log').mockReturnValue();
    // The global is replaced only while the chain is built and is back before the dispatch. The
    // third row therefore passes only if the middleware checks for `process` when it is created.
    vi.stubGlobal('process', process);
    const chain = middleware(runtime, level);
    vi.unstubAllGlobals();
    const { dispatch } = createStore(rootReducer, applyMiddleware(...chain));
    // Carries a payload to show that only the type is printed.
    dispatch({ type: 'REGISTER_DEVICE_TOKEN_SUCCESS', deviceToken: 'secret' });
    expect(log.mock.calls).toEqual(printedTypes);
  },
);

it('starts with an empty state in each runtime, and ignores late answers to the previous one', async () => {
  const onEvent = vi.fn();
  store.subscribe(onEvent);
  // Reading `dispatch` here resolves the getter at once, so this function stays bound to the store
  // of the first runtime. Calling `store.dispatch` later would reach the new store instead.
  const { dispatch } = store;
  const previousRuntime = runtime;
  // Starting the core again also ends the previous runtime, as the check of `ended` below
  // confirms.
  runtime = startCore(await phone.start());
  dispatch(actions.networkStateUpdate(true));
  expect(previousRuntime.ended.aborted).toBe(true);
  expect(onEvent).not.toHaveBeenCalled();
  expect(store.getState().common).toEqual({});
});

it('updates the state when the device goes offline', () => {
  // The listeners must be in place before the network changes.
  services.DeviceInfoProvider.getInstance().initListeners();
  phone.network.goOffline();
  expect(store.getState().common.isOffline).toBe(true);
});
