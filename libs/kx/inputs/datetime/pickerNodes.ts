/**
 * Builds the DOM elements of the pickers. makeLink delegates to makeNode, which sets string
 * attributes only, so an undefined or boolean value leaves no attribute behind.
 */
type Attributes = Readonly<Record<string, string | boolean | undefined>>;

/** Creates an element. Attributes without a text are skipped. */
export function makeNode<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Attributes = {},
  ...children: readonly (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const node = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) {
    if (typeof value === 'string') node.setAttribute(name, value);
  }
  node.append(...children);
  return node;
}

/** Creates a link that acts as a button. */
export function makeLink(
  className: string,
  { isDisabled = false, ...attributes }: Attributes & { readonly isDisabled?: boolean } = {},
  ...children: readonly (Node | string)[]
): HTMLAnchorElement {
  // A disabled link gets no href, so the browser neither follows it nor puts it in the tab order.
  // The caller's attributes come last and can replace the role, the class or the href.
  return makeNode(
    'a',
    {
      role: 'button',
      class: `${className} ${isDisabled ? 'kx-disabled' : 'kx-enabled'}`,
      ...(isDisabled ? { 'aria-disabled': 'true' } : { href: '#' }),
      ...attributes,
    },
    ...children,
  );
}
