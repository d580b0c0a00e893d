import { type Component, type ComponentChild, createElement, type Ref } from 'preact';
import { type RenderedInside, VCOMP_INSTANCE } from '../elements/elementProperty.ts';
import { getGlobalAttrForProp, isGlobalOrData } from '../elements/globalAttributes.ts';
import type { VComponentDescription } from './definition.ts';
import { isRef, type RootProps, setRef } from './rootPatch.ts';

type ElementRef = Ref<Element & RenderedInside>;

interface Attachment {
  readonly componentRef: ElementRef;
  readonly ref: ElementRef;
}

const attachments = new WeakMap<Component, Attachment>();

/**
 * Returns the ref that links an element to its component. Returns the same ref until the component's own ref changes.
 */
function attach(component: Component, componentRef: ElementRef): ElementRef {
  let attachment = attachments.get(component);
  if (attachment?.componentRef !== componentRef) {
    const ref = (element: (Element & RenderedInside) | null) => {
      if (element) element[VCOMP_INSTANCE] = component;
      setRef(componentRef, element);
    };
    attachment = { componentRef, ref };
    attachments.set(component, attachment);
  }
  return attachment.ref;
}

const isSet = (value: unknown) => value !== undefined && value !== null;

/**
 * Returns the element of a component that is part of another component's tree. `root` has the properties that the
 * component sets on its element.
 */
export function renderInTree(
  component: Component,
  description: VComponentDescription,
  root: RootProps,
): ComponentChild {
  const { tag, globalProperties } = description;
  const observed = new Set(globalProperties.values());
  const receivedProps: RootProps = { ...component.props };
  const passedProps = Object.entries(receivedProps).filter(
    ([name]) => isGlobalOrData(getGlobalAttrForProp(name)) && !observed.has(name),
  );
  const { className, ...props }: Record<string, unknown> = { ...Object.fromEntries(passedProps), ...root };
  const classes = [receivedProps.class ?? receivedProps.className, root.class ?? root.className].filter(isSet);
  return createElement(tag, {
    // Must come first, because the element looks for this attribute when it gets its first property.
    'data-kx-jsx': '',
    ...props,
    ...(classes.length > 0 && { class: classes.join(' ') }),
    ...(isSet(receivedProps.style) &&
      isSet(root.style) && { style: Object.assign({}, receivedProps.style, root.style) }),
    ref: attach(component, isRef(root.ref) ? root.ref : null),
  });
}
