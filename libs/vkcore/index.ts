export * as device from './namespaces/device.ts';
export * as log from './namespaces/log.ts';
export * as model from './namespaces/model.ts';
export * as security from './namespaces/security.ts';
export * as util from './namespaces/util.ts';
export * as webstore from './namespaces/webstore.ts';
export { Hook } from './runtime/hook.ts';
export { Runtime, type Service } from './runtime/runtime.ts';
export { startCore } from './start.ts';
