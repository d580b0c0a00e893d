import { getPropertyValue } from './propertyValues.ts';
import { isElementRegistered } from './registry.ts';

/** Key under which an element stores its virtual-DOM component if another component has rendered it. */
export const VCOMP_INSTANCE = Symbol('virtual-DOM instance');

export interface RenderedInside {
  [VCOMP_INSTANCE]?: { readonly props: object };
}

interface WithProperties {
  getProperty?(path: string): unknown;
}

/** Returns a property of any element, including virtual-DOM components. */
export function getElementProperty(element: Element & RenderedInside & WithProperties, path: string): unknown {
  if (!isElementRegistered(element.tagName)) return Reflect.get(element, path);
  const instance = element[VCOMP_INSTANCE];
  return instance ? getPropertyValue(instance.props, path) : element.getProperty?.(path);
}
