import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { Drawn } from '../tableOptions.ts';

function nodesIn(drawn: unknown): readonly (Node | string)[] {
  if (isPlainRecord(drawn)) return nodesIn(drawn.insert);
  if (Array.isArray(drawn)) return drawn.flatMap(nodesIn);
  if (drawn instanceof Node) return [drawn];
  return typeof drawn === 'string' || typeof drawn === 'number' ? [String(drawn)] : [];
}

/**
 * Has the page draw into a place, where it may also write by itself. What it returns takes the place of what is there. One record
 * that it can't draw must not keep the user from all others.
 */
export function drawBy<Context>(place: Element, renderer: (context: Context) => Drawn, context: Context): void {
  try {
    const nodes = nodesIn(renderer(context));
    if (nodes.length > 0) place.replaceChildren(...nodes);
  } catch (reason) {
    Logger.error('A part of a table could not be drawn:', reason);
  }
}
