import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import type { DragKind } from './dragKind.ts';

/** What somebody who drags by keys hears first: what has begun, how many others come along, and what the keys do. */
export function introduceDrag(
  texts: Readonly<Record<string, string | undefined>>,
  thing: 'task' | 'item',
  kind: DragKind,
  others: number,
): string {
  const change = `${thing}${kind === 'move' ? 'Move' : 'Resize'}`;
  const edge = { move: '', start: 'Start', end: 'End' }[kind];
  const selection = others > 0 ? ResourceUtils.format(texts[`${change}SelectionInfo`], [others]) : undefined;
  const parts = [texts[`${change}${edge}Initiated`], selection, texts[`${change}InitiatedInstruction`]];
  return `${parts.filter(Boolean).join('. ')}.`;
}
