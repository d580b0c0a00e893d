/** Changes a slice for the actions of one type. Its second parameter tells what these carry beside their type. */
type Handler<State> = (state: State, payload: never) => State;

export type Handlers<State> = Readonly<Record<string, Handler<State>>>;

type Plain<Type, Payload> = unknown extends Payload ? { readonly type: Type } : { readonly type: Type } & Payload;

/** The actions that a table of handlers takes. */
export type ActionOf<H> = {
  [Type in keyof H]: H[Type] extends (state: never, payload: infer Payload) => unknown ? Plain<Type, Payload> : never;
}[keyof H];

export interface SliceReducer<State, H> {
  (state: State | undefined, action: { readonly type: string }): State;
  readonly handlers: H;
}

/** An action without a handler leaves the very same state. */
export function createReducer<State, H extends Handlers<State>>(initial: State, handlers: H): SliceReducer<State, H> {
  const byType = new Map<string, Handler<State>>(Object.entries(handlers));
  const reduce = (state: State = initial, action: { readonly type: string }) =>
    // The action's type tells its payload, which the compiler cannot follow through a look-up.
    byType.get(action.type)?.(state, action as never) ?? state;
  return Object.assign(reduce, { handlers });
}
