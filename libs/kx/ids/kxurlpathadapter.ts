export { type Route, UrlPathAdapter } from '../router/routes.ts';
