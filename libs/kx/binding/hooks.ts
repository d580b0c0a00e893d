import { Hook } from '../kernel/hooks.ts';
import type { TemplateEngine } from '../kernel/templateEngine.ts';

/** Templates that virtual-DOM components hand on render themselves. Their engine stands above the bindings. */
export const renderCallbackEngine = new Hook<TemplateEngine | undefined>(undefined);

/** Whether a template is one of those. */
export function rendersItself(template: Element): boolean {
  return 'render' in template && typeof template.render === 'function';
}
