export { type PullOptions, PullToRefresh, type Refresh } from '../controls/pulltorefresh/pullToRefresh.ts';
