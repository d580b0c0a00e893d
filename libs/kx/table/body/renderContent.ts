import { endBinding } from '../../elements/bindingProviderType.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { RendererResult } from '../tableOptions.ts';

function nodesIn(content: unknown): readonly (Node | string)[] {
  if (isPlainRecord(content)) return nodesIn(content.insert);
  if (Array.isArray(content)) return content.flatMap(nodesIn);
  if (content instanceof Node) return [content];
  return typeof content === 'string' || typeof content === 'number' ? [String(content)] : [];
}

/**
 * Calls a renderer of the application, which can write into the element itself or return its new content. Errors are
 * only logged, so that one broken record doesn't hide all others.
 */
export function renderContent<Context>(
  container: Element,
  renderer: (context: Context) => RendererResult,
  context: Context,
): void {
  try {
    const nodes = nodesIn(renderer(context));
    endBinding([...container.children, ...nodes]);
    if (nodes.length > 0) container.replaceChildren(...nodes);
  } catch (reason) {
    Logger.error('Failed to render a part of a table:', reason);
  }
}
