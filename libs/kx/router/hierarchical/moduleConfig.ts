/*
 * Turns the current state of a router into the value of a module binding, in two forms. The first
 * is a fixed object with an observable name that follows the router. The second is an observable
 * of plain configs: it gets a new config when the module's name changes, and otherwise only new
 * parameter values. Both have a lifecycle listener that stores the shown view model in the
 * router's state.
 */
import { computed, type Observable, observable, type ReadonlyObservable } from '../../observable/index.ts';
import type { Router } from './router.ts';
import type { RouterState, StateViewModel } from './routerState.ts';

interface AttachContext {
  readonly viewModel?: StateViewModel | undefined;
}

interface AttachListener {
  attached(context: AttachContext): void;
  detached(context: AttachContext): void;
}

/** Value for the `kxModule` binding that shows the router's current state. */
export interface RouterModuleConfig {
  readonly name: ReadonlyObservable<string | undefined>;
  readonly params: { readonly kxRouter: { readonly parentRouter: Router; readonly direction: 'back' | undefined } };
  readonly lifecycleListener: AttachListener;
}

type ObservedParameters = Record<string, Observable<string | null>>;

/** Same as `RouterModuleConfig`, but with plain values. Replaced when another module has to show the state. */
export interface ObservedModuleConfig {
  readonly name: string | undefined;
  readonly params: {
    readonly kxRouter: {
      readonly parentRouter: Router;
      readonly direction: 'back' | undefined;
      readonly parameters: ObservedParameters;
    };
  };
  readonly lifecycleListener?: AttachListener;
}

/**
 * Name of the module to load. A state with the id orders and the value orders/list gives
 * orders/list. If the value is empty or isn't text, the id counts.
 */
const nameOf = ({ value, id }: RouterState): string => (typeof value === 'string' && value !== '' ? value : id);

/**
 * Asks for the state at each event, so callers can supply either the state that is current by then
 * or a fixed one.
 */
const createLifecycleListener = (getState: () => RouterState | undefined): AttachListener => ({
  attached({ viewModel }) {
    const state = getState();
    if (state) state.viewModel = viewModel;
  },
  /** A view model that is no longer shown can't refuse to leave the state. */
  detached({ viewModel }) {
    const state = getState();
    // The state may already hold the view model of a newer view, which must stay. Only the one
    // that is going is cleared.
    if (state && state.viewModel === viewModel) state.viewModel = undefined;
  },
});

export function createModuleConfig(router: Router): RouterModuleConfig {
  return {
    name: computed(() => {
      // Before there is a current state, the default one is shown, or else the first in the list.
      // Without any of them the name is undefined.
      const id = router.getCurrentId() ?? router.defaultStateId ?? router.states?.[0]?.id;
      const state = id === undefined ? undefined : router.getState(id);
      return state && nameOf(state);
    }),
    params: {
      kxRouter: {
        parentRouter: router,
        // A getter, because this object is created once while the router's direction can change
        // later.
        get direction() {
          return router.direction;
        },
      },
    },
    lifecycleListener: createLifecycleListener(() => router.currentState.peek()),
  };
}

/**
 * Keeps existing observables and sets their values, so views bound to them see the change. If id
 * is 1 and the new state has id 2 and tab a, id is updated in place and tab is added.
 */
function copyParameters(target: ObservedParameters, state: RouterState | undefined): void {
  for (const [name, value] of Object.entries(state?.parameters ?? {})) {
    const parameter = target[name];
    if (parameter) parameter.value = value;
    else target[name] = observable<string | null>(value);
  }
}

function createObservedConfig(router: Router): ObservedModuleConfig {
  // Read once, so the listener below stays with this state even if the router has moved on before
  // the view is detached. Without a state, the config has neither a name nor a listener.
  const state = router.currentState.peek();
  const parameters: ObservedParameters = {};
  copyParameters(parameters, state);
  return {
    name: state && nameOf(state),
    params: { kxRouter: { parentRouter: router, direction: router.direction, parameters } },
    ...(state && { lifecycleListener: createLifecycleListener(() => state) }),
  };
}

/** Returns the config, and a function that stops updating it. */
export function observeModuleConfig(router: Router): [ReadonlyObservable<ObservedModuleConfig>, end: () => void] {
  const config = observable(createObservedConfig(router));
  const stop = router.currentValueText.subscribe(() => {
    const state = router.currentState.peek();
    const current = config.peek();
    // The same module can show the new state, so its config object stays and the view isn't
    // replaced. A different name, or no state at all, needs a new config.
    if (state && nameOf(state) === current.name) copyParameters(current.params.kxRouter.parameters, state);
    else config.value = createObservedConfig(router);
  });
  return [config, stop];
}
