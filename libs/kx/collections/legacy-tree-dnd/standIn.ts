/** Makes the node that takes what is dropped on an empty tree. */
export function makeStandIn(): HTMLElement {
  const node = document.createElement('li');
  node.className = 'kx-tree-node kx-tree-leaf kx-tree-tempnode';
  const link = document.createElement('a');
  const [icon, inner, title] = ['kx-tree-icon', 'kx-tree-icon', 'kx-tree-title'].map((className) =>
    Object.assign(document.createElement('span'), { className }),
  );
  link.href = '#';
  link.tabIndex = -1;
  if (inner && title) link.append(inner, title);
  if (icon) node.append(icon, link);
  return node;
}
