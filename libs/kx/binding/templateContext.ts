import { extendBindingContext } from './context.ts';
import type { BindingContext } from './expression/index.ts';

/** The context in which a template shows data: that of its surroundings, with the data as `$current` and by its names. */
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
