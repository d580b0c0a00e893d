import { getPropertyValue } from './propertyValues.ts';
import { isElementRegistered } from './registry.ts';

/** A virtual-DOM component that is rendered inside another one leaves its properties with its element under this key. */
export const VCOMP_INSTANCE = Symbol('virtual-DOM instance');

export interface RenderedInside {
  [VCOMP_INSTANCE]?: { readonly props: object };
}

interface WithProperties {
  getProperty?(path: string): unknown;
}

/** A property of any element, whatever made it. */
export function getElementProperty(element: Element & RenderedInside & WithProperties, path: string): unknown {
  if (!isElementRegistered(element.tagName)) return Reflect.get(element, path);
  const instance = element[VCOMP_INSTANCE];
  return instance ? getPropertyValue(instance.props, path) : element.getProperty?.(path);
}
