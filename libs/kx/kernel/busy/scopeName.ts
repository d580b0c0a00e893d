export const contextAttribute = 'data-kx-context';

function describeNode(node: Node | null): string {
  if (!(node instanceof Element)) return node?.nodeName ?? 'detached';
  if (node.id) return `#${node.id}`;
  const mark = node.hasAttribute(contextAttribute) ? `[${contextAttribute}]` : '';
  const classes = node.getAttribute('class');
  return `${node.nodeName}${mark}${classes === null ? '' : `.${classes.split(' ').join('.')}`}`;
}

/** Returns the name that log messages use for a busy context's part of the page. */
export function nameScope(host: Element | undefined): string {
  return host ? `${describeNode(host.parentElement)} > ${describeNode(host)}` : 'page';
}
