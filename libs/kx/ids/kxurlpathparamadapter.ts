export { UrlPathParamAdapter } from '../router/routes.ts';
