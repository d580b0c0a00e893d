/** Saves the current attributes of an element, so that they can be restored. */
export class SavedAttributes {
  readonly values: ReadonlyMap<string, string>;

  constructor(readonly element: HTMLElement) {
    this.values = new Map([...element.attributes].map(({ name, value }) => [name, value]));
  }

  restore(): void {
    const { element, values } = this;
    for (const name of element.getAttributeNames()) if (!values.has(name)) element.removeAttribute(name);
    for (const [name, value] of values) {
      // The content security policy blocks the style attribute, but not this property.
      if (name === 'style') element.style.cssText = value;
      else element.setAttribute(name, value);
    }
  }
}
