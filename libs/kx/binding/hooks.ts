import { Hook } from '../kernel/hooks.ts';
import type { TemplateEngine } from '../kernel/templateEngine.ts';

/** Engine for templates that render themselves, such as those of virtual-DOM components. Set by a higher layer. */
export const renderCallbackEngine = new Hook<TemplateEngine | undefined>(undefined);

export function rendersItself(template: Element): boolean {
  return 'render' in template && typeof template.render === 'function';
}
