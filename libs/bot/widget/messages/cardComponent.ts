import type { Card } from '../../core/messages.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import type { ActionComponent } from './actionComponent.ts';

/** Creates one card of a message. */
export function createCard(util: DOMUtil, card: Card, actions: readonly ActionComponent[]): HTMLElement {
  const { title, description, imageUrl, url } = card;
  const element = util.createDiv(['card']);
  const body = util.createAnchor(url, '', ['card-component']) ?? util.createDiv(['card-content']);
  const isLink = body instanceof HTMLAnchorElement;
  const addText = (cssClass: string, markup: string) => {
    const text = util.createDiv([cssClass], '');
    text.append(util.linkify(markup, { emHTML: true, emVideo: !isLink }));
    // A link can't contain other links, and the whole card is already a link.
    if (isLink) for (const link of text.querySelectorAll('a')) link.replaceWith(...link.childNodes);
    body.append(text);
  };

  const { cardImagePlaceholder } = util.translations;
  const image = util.contentAddress(imageUrl);
  if (image) body.append(util.createImage(image, ['card-image'], cardImagePlaceholder));
  if (title) addText('card-title', title);
  if (description) addText('card-description', description);
  element.append(body);
  // If the page may not load the image, the user can open it by a link.
  const imageLink = image ? undefined : util.createAnchor(imageUrl, cardImagePlaceholder, ['card-image-link']);
  if (imageLink) element.append(imageLink);

  if (actions.length > 0) {
    const { displayActionsAsPills } = util.settings;
    const row = util.createDiv(['card-actions', ...(displayActionsAsPills ? ['card-actions-pill'] : [])]);
    row.append(...actions.map((action) => action.render()));
    element.append(row);
  }
  return element;
}
