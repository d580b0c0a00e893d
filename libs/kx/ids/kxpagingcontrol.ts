export { PagingControl } from '../layouts/pagingcontrol/pagingControl.ts';
export type { PagingControlOptions } from '../layouts/pagingcontrol/pagingControlOptions.ts';
