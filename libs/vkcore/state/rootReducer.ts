import { combineReducers } from 'redux';
import { slices } from './slices/index.ts';

/** Everything that screens show. Read it, never change it. */
export type State = { readonly [Name in keyof typeof slices]: ReturnType<(typeof slices)[Name]> };

export const rootReducer = combineReducers(slices);
