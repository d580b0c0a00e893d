import type { ActionOf } from './reducer.ts';
import { RELEASE_READS, RENEW_RECORDS, RESET_OBJECT_STATE, type Release, type Renewal } from './rootReducer.ts';
import { slices } from './slices/index.ts';

type Slices = typeof slices;

/** The actions that change the state. Their payloads are declared next to the handlers, in `slices/`. */
export type PlainAction =
  | { [Name in keyof Slices]: ActionOf<Slices[Name]['handlers']> }[keyof Slices]
  | { readonly type: typeof RESET_OBJECT_STATE }
  | Release
  | Renewal;

const types = [
  RESET_OBJECT_STATE,
  RELEASE_READS,
  RENEW_RECORDS,
  ...Object.values(slices).flatMap(({ handlers }) => Object.keys(handlers)),
];

/** All action types. Each name equals its value. */
export const ActionTypes = Object.fromEntries(types.map((type) => [type, type])) as {
  readonly [Type in PlainAction['type']]: Type;
};
