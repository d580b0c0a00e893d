export { Runtime, type Service } from './runtime/runtime.ts';
