import { Runtime } from '../runtime/runtime.ts';

/** Whether the app runs inside the phone app, with its plug-ins, rather than in a browser. */
export function isOnDevice(): boolean {
  return Runtime.current.platform.device.platform !== 'web';
}
