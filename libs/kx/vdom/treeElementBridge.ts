/*
 * Connects an element to a component that the surrounding tree already renders. The empty
 * overrides keep the element from creating a component of its own or reacting to its attributes,
 * and reading a property goes to the props of the component that the element's ref has stored on
 * it.
 */
import { BaseCustomElementBridge } from '../elements/bridge.ts';
import { KestrixElementError } from '../elements/elementError.ts';
import { type RenderedInside, VCOMP_INSTANCE } from '../elements/elementProperty.ts';
import type { ElementState } from '../elements/elementState.ts';
import type { PropertiesMetadata } from '../elements/metadata.ts';
import { getPropertyValue } from '../elements/propertyValues.ts';

/**
 * Bridge of an element in a component's tree. The element gets everything from the tree, and ignores changes from
 * elsewhere.
 */
export class TreeElementBridge extends BaseCustomElementBridge {
  constructor(state: ElementState, properties: PropertiesMetadata) {
    super(state, properties);
    // The attribute has done its work once this bridge exists. Preact doesn't set it again,
    // because its value in the tree stays the same.
    state.Element.removeAttribute('data-kx-jsx');
    state.Element.classList.add('kx-complete');
  }

  override CallMethod(): never {
    throw new KestrixElementError(
      this.element,
      'Cannot access element methods when rendered as a value based element.',
    );
  }

  override connected(): void {}

  override disconnected(): void {}

  override attributeChanged(): void {}

  override setProperty(): void {}

  protected override CreateComponent(): void {}

  protected override ReadProperty(name: string): unknown {
    const element: Element & RenderedInside = this.element;
    // Preact sets refs after it has created the element, so there may be no component yet when a
    // property is read early.
    return getPropertyValue(element[VCOMP_INSTANCE]?.props, name);
  }

  protected override WriteProperty(): void {}
}
