export { UrlParamAdapter } from '../router/routes.ts';
