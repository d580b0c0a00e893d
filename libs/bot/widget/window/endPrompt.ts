/*
 * Shows a banner inside the panel that asks for confirmation, and makes its siblings inert while
 * it's open. Both buttons and the Escape key go through `close`, and only the confirming button
 * calls `onConfirm`.
 */
import { Banner } from '../dom/banner.ts';
import type { DOMUtil } from '../dom/domUtil.ts';

/** Asks the user whether to end the conversation. Until they answer, the rest of the panel is disabled. */
export function askToEnd(util: DOMUtil, panel: Element, onConfirm: () => void): void {
  const { endConversationConfirmMessage: text, endConversationDescription, noText, yesText } = util.translations;
  // Collected before the banner is added, so the banner itself stays usable. Children that are
  // already inert are left out, because closing would otherwise enable them.
  const others = [...panel.children].filter((child) => child instanceof HTMLElement && !child.inert);
  const setInert = (isInert: boolean) => {
    for (const other of others) other.toggleAttribute('inert', isInert);
  };
  const close = () => banner.close();
  const confirm = () => {
    close();
    onConfirm();
  };
  const banner = new Banner(util, {
    text,
    description: endConversationDescription,
    closeText: noText,
    onClose: () => setInert(false),
    actions: [
      { label: noText, handler: close },
      { label: yesText, handler: confirm, type: 'filled' },
    ],
  });
  const { element } = banner;
  util.addCSSClass(element, 'end-conversation-prompt');
  element.role = 'alertdialog';
  element.ariaModal = 'true';
  element.ariaLabel = text;
  element.addEventListener('keydown', ({ key }) => {
    if (key === 'Escape') close();
  });
  setInert(true);
  banner.show(panel);
  // Brings the keyboard focus into the prompt, where the listener for Escape receives the key.
  element.querySelector('button')?.focus();
}
