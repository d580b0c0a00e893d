export * as log from './namespaces/log.ts';
export * as webstore from './namespaces/webstore.ts';
export { Hook } from './runtime/hook.ts';
export { Runtime, type Service } from './runtime/runtime.ts';
export { startCore } from './start.ts';
