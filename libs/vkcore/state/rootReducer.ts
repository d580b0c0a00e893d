import { combineReducers } from 'redux';
import { slices } from './slices/index.ts';

/** Everything that screens show. Read it, never change it. */
export type State = { readonly [Name in keyof typeof slices]: ReturnType<(typeof slices)[Name]> };

/** Forgets all records that screens have seen, as the user signs out. */
export const RESET_OBJECT_STATE = 'RESET_OBJECT_STATE';

const reduceSlices = combineReducers(slices);

export const rootReducer: typeof reduceSlices = (state, action) =>
  reduceSlices(action.type === RESET_OBJECT_STATE ? { common: state?.common } : state, action);
