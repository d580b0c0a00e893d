import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { Drawn } from '../options.ts';

function nodesIn(drawn: unknown): readonly (Node | string)[] {
  if (isPlainRecord(drawn)) return nodesIn(drawn.insert);
  if (Array.isArray(drawn)) return drawn.flatMap(nodesIn);
  if (drawn instanceof Node) return [drawn];
  return typeof drawn === 'string' || typeof drawn === 'number' ? [String(drawn)] : [];
}

/**
 * Puts what a renderer returned into its place, in place of what is there. Returns false for a renderer that wrote into the
 * place itself.
 */
export function insertDrawn(place: Element, drawn: Drawn): boolean {
  const nodes = nodesIn(drawn);
  if (nodes.length === 0) return false;
  place.replaceChildren(...nodes);
  return true;
}
