import type { DOMUtil } from '../dom/domUtil.ts';

export interface AttachmentFrame {
  readonly element: HTMLElement;
  /** Contains the image, the player or an icon. */
  readonly placeholder: HTMLElement;
  readonly controls: HTMLElement;
}

/** Creates the frame of an attachment, which locations and uploads also use. */
export function createAttachmentFrame(util: DOMUtil, title: string, hasActions = false): AttachmentFrame {
  const element = util.createDiv(['attachment']);
  const placeholder = util.createDiv(['attachment-placeholder', 'flex']);
  const footer = util.createDiv(['attachment-footer', 'flex', ...(hasActions ? ['with-actions'] : [])]);
  const name = util.createDiv(['attachment-title'], title);
  name.title = title;
  const controls = util.createDiv(['attachment-controls', 'flex']);
  footer.append(name, controls);
  element.append(placeholder, footer);
  return { element, placeholder, controls };
}

export function createAttachmentIcon(util: DOMUtil, icon: string): HTMLElement {
  const wrapper = util.createDiv(['attachment-icon']);
  wrapper.append(util.createImageIcon({ icon }));
  return wrapper;
}

/** Creates a link that looks like the buttons next to it. Undefined if a link may not have this address. */
export function createIconLink(
  util: DOMUtil,
  address: string,
  { icon, title }: { readonly icon: string; readonly title: string },
): HTMLAnchorElement | undefined {
  const link = util.createAnchor(address, '', ['icon', 'attachment-control-icon', 'attachment-button', 'flex']);
  if (!link) return undefined;
  link.title = title;
  link.append(util.createImageIcon({ icon, title }));
  return link;
}
