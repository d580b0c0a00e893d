import { Hook } from '../kernel/hooks.ts';
import type { TemplateEngine } from '../kernel/templateEngine.ts';

/** Engine for templates of virtual-DOM components, which render themselves. Set by a higher layer. */
export const renderCallbackEngine = new Hook<TemplateEngine | undefined>(undefined);

export function rendersItself(template: Element): boolean {
  return 'render' in template && typeof template.render === 'function';
}
