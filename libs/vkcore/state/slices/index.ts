import { commonReducer } from './common.ts';
import { traversalReducer } from './traversal.ts';

/** Which reducer keeps which part of the state. */
export const slices = {
  common: commonReducer,
  traversal: traversalReducer,
};
