export const contextAttribute = 'data-kx-context';

function describeNode(node: Node | null): string {
  if (!(node instanceof Element)) return node?.nodeName ?? 'detached';
  if (node.id) return `#${node.id}`;
  const mark = node.hasAttribute(contextAttribute) ? `[${contextAttribute}]` : '';
  const classes = node.getAttribute('class');
  return `${node.nodeName}${mark}${classes === null ? '' : `.${classes.split(' ').join('.')}`}`;
}

/** How log lines call the part of a page that a busy context stands for. */
export function nameScope(host: Element | undefined): string {
  return host ? `${describeNode(host.parentElement)} > ${describeNode(host)}` : 'page';
}
