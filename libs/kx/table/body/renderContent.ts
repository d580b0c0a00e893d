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
 * Calls a renderer of the application, which can write into the element itself or return its new content. Errors are
 * only logged, so that one broken record doesn't hide all others.
 */
export function renderContent<Context>(place: Element, renderer: (context: Context) => Drawn, context: Context): void {
  try {
    const nodes = nodesIn(renderer(context));
    if (nodes.length > 0) place.replaceChildren(...nodes);
  } catch (reason) {
    Logger.error('Failed to render a part of a table:', reason);
  }
}
