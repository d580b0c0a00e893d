export { ObservableRouterAdapter } from '../router/observableAdapter.ts';
