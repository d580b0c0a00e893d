/** Changes a slice for one type of action. The second parameter declares the action's payload. */
type Handler<State> = (state: State, payload: never) => State;

export type Handlers<State> = Readonly<Record<string, Handler<State>>>;

type Plain<Type, Payload> = unknown extends Payload ? { readonly type: Type } : { readonly type: Type } & Payload;

/** Union of the actions that a table of handlers accepts. */
export type ActionOf<H> = {
  [Type in keyof H]: H[Type] extends (state: never, payload: infer Payload) => unknown ? Plain<Type, Payload> : never;
}[keyof H];

export interface SliceReducer<State, H> {
  (state: State | undefined, action: { readonly type: string }): State;
  readonly handlers: H;
}

/** Creates a reducer that returns the same state for actions without a handler. */
export function createReducer<State, H extends Handlers<State>>(initial: State, handlers: H): SliceReducer<State, H> {
  const byType = new Map<string, Handler<State>>(Object.entries(handlers));
  const reduce = (state: State = initial, action: { readonly type: string }) =>
    // The payload matches the action's type, but TypeScript can't infer that through a lookup.
    byType.get(action.type)?.(state, action as never) ?? state;
  return Object.assign(reduce, { handlers });
}
