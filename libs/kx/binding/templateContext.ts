import { extendBindingContext } from './context.ts';
import type { BindingContext } from './expression/index.ts';

/**
 * Returns the context for a template: the outer context, plus the data as `$current` and under the template's aliases.
 */
export function templateContext(
  outer: BindingContext,
  template: Element,
  data: unknown,
  alias?: string | null,
): BindingContext {
  const ownAlias = template.getAttribute('data-kx-as');
  return extendBindingContext(outer, {
    $current: data,
    ...(alias && { [alias]: data }),
    ...(ownAlias && { [ownAlias]: data }),
  });
}
