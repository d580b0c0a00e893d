import { idOf } from './paths.ts';
import type { Router } from './router.ts';
import type { RouterState } from './routerState.ts';

/** Planned change of a router's state. Without a value, the router leaves its state and enters no other. */
export class StateChange {
  readonly state: RouterState | undefined;
  #value: string | undefined;

  constructor(
    readonly router: Router,
    value?: string,
  ) {
    this.#value = value;
    this.state = value === undefined ? undefined : router.getState(idOf(value));
  }

  get value(): string | undefined {
    return this.#value;
  }

  get isDifferent(): boolean {
    return this.#value !== this.router.getStateValue();
  }

  /** Appends segments to the value, as far as the state has parameters for them. Returns their number. */
  appendParameters(segments: readonly string[]): number {
    const order = this.state?.parameterOrder ?? [];
    const end = order.indexOf(undefined);
    const parameters = segments.slice(0, end < 0 ? order.length : end);
    this.#value = [this.#value, ...parameters.filter((segment) => segment !== '')].join('/');
    return parameters.length;
  }
}

function* withDescendants(router: Router): Iterable<Router> {
  yield router;
  for (const child of router.childRouters) yield* withDescendants(child);
}

/**
 * Adds the default states of the routers below the last change. First resets all routers that the given changes don't
 * reach.
 */
export function completeChanges(root: Router, changes: readonly StateChange[]): readonly StateChange[] {
  const list = [...changes];
  if (list.length === 0 && root.defaultStateId !== undefined) list.push(new StateChange(root, root.defaultStateId));
  const last = list.at(-1);
  let child = (last?.router ?? root).getChildFor(last?.state?.id);
  while (child) {
    const { defaultStateId } = child;
    if (defaultStateId !== undefined) list.push(new StateChange(child, defaultStateId));
    child = child.getChildFor(defaultStateId === undefined ? undefined : idOf(defaultStateId));
  }
  const resets = [...withDescendants(root)]
    .filter((router) => router.getStateValue() !== undefined)
    .filter((router, index) => list[index]?.router !== router)
    .map((router) => new StateChange(router));
  return [...resets.reverse(), ...list];
}
