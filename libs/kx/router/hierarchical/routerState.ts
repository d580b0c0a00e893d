import type { TransitionResult } from './pageNavigation.ts';
import { idOf } from './paths.ts';
import type { Router } from './router.ts';
import { transitionedToState } from './transitionedToState.ts';

type Guard = () => boolean | Promise<boolean>;
type Callback = () => unknown;

export interface RouterStateOptions {
  /** False keeps the router from taking this state. */
  readonly canEnter?: Guard | null | undefined;
  readonly enter?: Callback | null | undefined;
  /** False keeps the router in this state. */
  readonly canExit?: Guard | null | undefined;
  readonly exit?: Callback | null | undefined;
  /** Names the module that shows this state, when it is a text. */
  readonly value?: unknown;
  /** The state's part of the document's title. */
  readonly label?: unknown;
  /** The whole title of the document, or what returns it. */
  readonly title?: unknown;
}

export interface StateViewModel {
  canExit?: Guard;
}

const parameterSegment = /^\{(.+)\}$/;

/** One of the states of a router. "detail/{id}" is the state "detail" with the parameter "id". */
export class RouterState {
  readonly id: string;
  readonly parameters: Record<string, string | null> = {};
  /** By their place behind the id. */
  readonly parameterOrder: readonly (string | undefined)[];
  canEnter: Guard | null;
  enter: Callback | null;
  canExit: Guard | null;
  exit: Callback | null;
  value: unknown;
  label: unknown;
  title: unknown;
  /** Of the module that shows this state. */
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

  /** Takes the parameters out of a state value. One that the value lacks stays as it was. */
  takeParameters(segments: readonly string[]): void {
    for (const [place, name] of this.parameterOrder.entries()) {
      const value = segments[place + 1];
      if (name !== undefined && value !== undefined) this.parameters[name] = value;
    }
  }
}
