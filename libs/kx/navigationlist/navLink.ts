import { SavedAttributes } from '../widget/savedAttributes.ts';

const iconClass = 'kx-navigationlist-item-icon';
const labelClass = 'kx-navigationlist-item-label';
const removeIconClass = 'kx-tabbar-remove-icon';

/** Draws an icon of the app's font, which says nothing to screen reader users. */
export function makeIcon(name: string, className: string): HTMLElement {
  const icon = document.createElement('span');
  icon.className = `${className} vkm-icon`;
  icon.ariaHidden = 'true';
  icon.textContent = name;
  return icon;
}

/** Finds the link that the page drew for an item. What is no link becomes one that leads nowhere. */
function findLink(content: HTMLElement): HTMLElement {
  const known = content.querySelector<HTMLElement>('a');
  if (known) return known;
  const link = document.createElement('a');
  link.append(...[...content.childNodes].filter((node) => !isIconOfGroup(node)));
  content.append(link);
  return link;
}

const isIconOfGroup = (node: Node) => node instanceof Element && node.classList.contains('kx-clickable-icon-nocontext');

const isIcon = (node: Node): node is HTMLElement =>
  node instanceof HTMLElement && (node.classList.contains(iconClass) || node.classList.contains('vkm-icon'));

/** Tells icon and label of an item's link apart. Returns the link, and what leaves it as it was. */
export function adoptLink(content: HTMLElement): { readonly link: HTMLElement; restore(): void } {
  const link = findLink(content);
  const nodes = [...link.childNodes];
  const [icon] = nodes.filter(isIcon);
  const saved = [link, ...(icon ? [icon] : [])].map((element) => new SavedAttributes(element));
  icon?.classList.add(iconClass);
  if (icon) icon.ariaHidden = 'true';
  const label = document.createElement('span');
  label.className = labelClass;
  // A name in another script than the page's is cut at its own end.
  label.dir = 'auto';
  label.append(...nodes.filter((node) => node !== icon));
  link.replaceChildren(...(icon ? [icon] : []), label);
  // Without an address, it could not take the focus.
  if (!link.hasAttribute('href')) link.setAttribute('href', '#');
  link.classList.add('kx-navigationlist-item-content', 'kx-navigationlist-focused-element');
  // The browser would drag its address, and not the item.
  link.draggable = false;
  return {
    link,
    restore() {
      link.replaceChildren(...nodes);
      for (const attributes of saved) attributes.restore();
    },
  };
}

export const findLabel = (link: Element): HTMLElement | null => link.querySelector<HTMLElement>(`.${labelClass}`);

export const labelOf = (link: Element): string => findLabel(link)?.textContent.trim() ?? '';

/** Puts the sign by which a tab is removed behind its link. It is for pointers; others have a key and the context menu. */
export const addRemoveIcon = (link: HTMLElement): void => link.after(makeIcon('close', removeIconClass));

export const isRemoveIcon = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(`.${removeIconClass}`) !== null;

/** The address that a link leads to. Undefined where it has none, or "#" stands for none. */
export function targetOf(link: Element): string | undefined {
  const address = link.getAttribute('href');
  return address && address !== '#' && link instanceof HTMLAnchorElement ? link.href : undefined;
}
