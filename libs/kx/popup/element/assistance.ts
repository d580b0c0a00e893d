import { AgentUtils } from '../../kernel/agent.ts';
import { PopupLiveRegion } from '../support/liveRegion.ts';
import { PopupSkipLink } from '../support/skipLink.ts';
import type { OpenPopupOwner } from './openPopup.ts';

/** Phones have no keys to get into a popup and out of it: links that only screen readers meet stand for them. */
function isTouchPlatform(): boolean {
  const { os } = AgentUtils.getAgentInfo();
  return os === AgentUtils.OS.IOS || os === AgentUtils.OS.ANDROID;
}

/** Tells users of screen readers that a popup is open, and leads them there and back, until it is destroyed. */
export class PopupAssistance {
  readonly #liveRegion = new PopupLiveRegion();
  readonly #enterLink: PopupSkipLink | undefined;
  readonly #leaveLink: PopupSkipLink | undefined;

  constructor(owner: OpenPopupOwner, enter: () => void) {
    const { initialFocus, launcher, content } = owner;
    const isTouch = isTouchPlatform();
    const state = initialFocus === 'none' ? 'None' : 'FirstFocusable';
    this.#liveRegion.announce(owner.getTranslatedString(`ariaLiveRegionInitialFocus${state}${isTouch ? 'Touch' : ''}`));
    if (!isTouch) return;
    const link = (sibling: Element, key: string, name: string, follow: () => void) =>
      new PopupSkipLink(sibling, owner.getTranslatedString(key), follow, owner.getSubId(name));
    if (launcher) this.#enterLink = link(launcher, 'ariaFocusSkipLink', 'focusSkipLink', enter);
    this.#leaveLink = link(content, 'ariaCloseSkipLink', 'closeSkipLink', () => owner.close('forced'));
  }

  get closeLink(): HTMLElement | undefined {
    return this.#leaveLink?.getLink();
  }

  /** Whether a node is the link into the popup, which stands outside it. */
  isWayIn(node: Node): boolean {
    return this.#enterLink?.getLink().contains(node) ?? false;
  }

  destroy(): void {
    this.#liveRegion.destroy();
    this.#enterLink?.destroy();
    this.#leaveLink?.destroy();
  }
}
