export { DefaultResponseProxy, type ProxyOptions, type RequestHandler } from '../proxy/defaultResponseProxy.ts';
