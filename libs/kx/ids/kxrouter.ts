export type { RouterUrlAdapter, TransitionResult } from '../router/hierarchical/pageNavigation.ts';
export { Router } from '../router/hierarchical/router.ts';
export { RouterState, type RouterStateOptions } from '../router/hierarchical/routerState.ts';
export type { StateChange } from '../router/hierarchical/stateChange.ts';
