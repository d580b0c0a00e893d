export { BusyContext } from '../kernel/busy/busyContext.ts';
export { Context } from '../kernel/busy/context.ts';
