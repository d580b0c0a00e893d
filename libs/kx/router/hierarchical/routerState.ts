import type { TransitionResult } from './pageNavigation.ts';
import { idOf } from './paths.ts';
import type { Router } from './router.ts';
import { transitionedToState } from './transitionedToState.ts';

type Guard = () => boolean | Promise<boolean>;
type Callback = () => unknown;

export interface RouterStateOptions {
  /** Returns false to prevent the router from entering this state. */
  readonly canEnter?: Guard | null | undefined;
  readonly enter?: Callback | null | undefined;
  /** Returns false to prevent the router from leaving this state. */
  readonly canExit?: Guard | null | undefined;
  readonly exit?: Callback | null | undefined;
  /** If it's a string, the name of the module that shows this state. */
  readonly value?: unknown;
  /** Part of the document's title that this state adds. */
  readonly label?: unknown;
  /** Complete title of the document, or a function that returns it. */
  readonly title?: unknown;
}

export interface StateViewModel {
  canExit?: Guard;
}

const parameterSegment = /^\{(.+)\}$/;

/** State of a router. "detail/{id}" is the state "detail" with the parameter "id". */
export class RouterState {
  readonly id: string;
  readonly parameters: Record<string, string | null> = {};
  /** Names of the parameters, by their position after the id. Undefined for other segments. */
  readonly parameterOrder: readonly (string | undefined)[];
  canEnter: Guard | null;
  enter: Callback | null;
  canExit: Guard | null;
  exit: Callback | null;
  value: unknown;
  label: unknown;
  title: unknown;
  /** View model of the module that shows this state. */
  viewModel: StateViewModel | undefined;

  constructor(
    idText: string,
    options: RouterStateOptions = {},
    private readonly router?: Router,
  ) {
    const [id = '', ...segments] = idText.trim().split('/');
    this.id = id;
    this.parameterOrder = segments.map((segment) => parameterSegment.exec(segment)?.[1]);
    for (const name of this.parameterOrder) if (name !== undefined) this.parameters[name] = null;
    this.canEnter = options.canEnter ?? null;
    this.enter = options.enter ?? null;
    this.canExit = options.canExit ?? null;
    this.exit = options.exit ?? null;
    this.value = options.value;
    this.label = options.label;
    this.title = options.title;
  }

  async go(): Promise<TransitionResult> {
    if (this.router) return this.router.go([this.id]);
    transitionedToState.dispatch({ hasChanged: false });
    throw new Error('Router is not defined for this RouterState object.');
  }

  isCurrent(): boolean {
    if (!this.router) throw new Error('Router is not defined for this RouterState object.');
    const value = this.router.getStateValue();
    return value !== undefined && idOf(value) === this.id;
  }

  /** Reads the parameters from the segments of a state value. Missing parameters stay unchanged. */
  readParameters(segments: readonly string[]): void {
    for (const [index, name] of this.parameterOrder.entries()) {
      const value = segments[index + 1];
      if (name !== undefined && value !== undefined) this.parameters[name] = value;
    }
  }
}
