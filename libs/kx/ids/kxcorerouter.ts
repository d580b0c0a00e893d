export { CoreRouter, type RouteDefinition, type RouterState } from '../router/coreRouter.ts';
