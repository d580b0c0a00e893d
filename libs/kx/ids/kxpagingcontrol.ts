export type { PagingControlOptions } from '../layouts/pagingcontrol/options.ts';
export { PagingControl } from '../layouts/pagingcontrol/pagingControl.ts';
