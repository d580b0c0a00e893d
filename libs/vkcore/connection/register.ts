/*
 * Makes `sendLog` upload logs through the connection manager's request handler.
 */
import type { Runtime } from '../runtime/runtime.ts';
import { sendLog } from '../usage/hooks.ts';
import { ConnectionManagerFactory } from './connectionManager.ts';

export function registerConnection(runtime: Runtime): void {
  runtime.provide(sendLog, async (log, upload, signal) => {
    const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
    // Must precede the upload, which reads the signal when sending.
    handler.signal = signal;
    await handler.uploadLog(log, upload);
  });
}
