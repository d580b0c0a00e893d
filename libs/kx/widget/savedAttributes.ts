/** The attributes that an element has now, to give them back later. */
export class SavedAttributes {
  readonly values: ReadonlyMap<string, string>;

  constructor(readonly element: HTMLElement) {
    this.values = new Map([...element.attributes].map(({ name, value }) => [name, value]));
  }

  restore(): void {
    const { element, values } = this;
    for (const name of element.getAttributeNames()) if (!values.has(name)) element.removeAttribute(name);
    for (const [name, value] of values) {
      // As an attribute, the content policy would refuse it.
      if (name === 'style') element.style.cssText = value;
      else element.setAttribute(name, value);
    }
  }
}
