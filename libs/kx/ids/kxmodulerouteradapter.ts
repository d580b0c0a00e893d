export { ModuleRouterAdapter, type ModuleRouterOptions } from '../router/moduleRouterAdapter.ts';
