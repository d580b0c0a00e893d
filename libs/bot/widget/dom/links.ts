import type { LinkHandler } from '../../sdk/settings.ts';

export interface LinkSettings {
  readonly linkHandler?: LinkHandler | undefined;
  readonly openLinksInNewWindow?: boolean | undefined;
}

const windowFeatures = 'height=450px,width=800px,menubar,toolbar,personalbar,status,resizable,noopener,noreferrer';

function openWindow(this: HTMLAnchorElement, event: Event): void {
  event.preventDefault();
  event.stopPropagation();
  window.open(this.href, '', windowFeatures);
}

/** Has a link open the way the host wants it. Links never replace the page that they stand in. */
export function setLinkTarget(link: HTMLAnchorElement, { linkHandler, openLinksInNewWindow }: LinkSettings): void {
  link.rel = 'noreferrer noopener';
  link.target = linkHandler?.target ?? '_blank';
  if (linkHandler?.onclick) link.addEventListener('click', linkHandler.onclick);
  else if (!linkHandler?.target && openLinksInNewWindow) link.addEventListener('click', openWindow);
}
