import type { ReceivedFrame } from './frames.ts';
import { isObject } from './messages.ts';

const isFrame = (value: unknown): value is ReceivedFrame => isObject(value) && !Array.isArray(value);

/** Parses data from the server. Throws if it isn't a frame. */
export function parseFrame(data: unknown): ReceivedFrame | 'pong' {
  const value: unknown = JSON.parse(String(data));
  if (!isFrame(value)) throw new SyntaxError('The received data is not a frame');
  const state = 'state' in value ? value.state : undefined;
  return isObject(state) && state.type === 'pong' ? 'pong' : value;
}
