/*
 * Shows a message made of cards, each with its own buttons. The constructor splits the actions:
 * those of a card stay here and go to createCard, while those of the message go to the base class
 * as global actions. The layout then decides between a plain list and a CardStrip.
 */
import type { CardPayload } from '../../core/messages.ts';
import type { ActionComponent, MessageAction } from './actionComponent.ts';
import { createCard } from './cardComponent.ts';
import { CardStrip } from './cardStrip.ts';
import { MessageComponent, type MessageContext } from './messageComponent.ts';
import { shareTextOfCard } from './shareText.ts';

/** Shows cards in a column or a row. The message's own actions are below all cards. */
export class CardMessageComponent extends MessageComponent<CardPayload> {
  /** The actions of each card. */
  readonly #cardActions: readonly (readonly ActionComponent[])[];

  constructor(context: MessageContext, payload: CardPayload) {
    const globalActions = [...(payload.actions ?? []), ...(payload.globalActions ?? [])];
    super(context, { ...payload, actions: [], globalActions });
    // Both lists follow the order of payload.cards, so createContent can pair a card with its
    // actions by index.
    this.#cardActions = payload.cards.map((card) => this.createActions(card.actions, shareTextOfCard(card)));
  }

  override render(): HTMLElement {
    const message = super.render();
    this.util.addCSSClass(message, `card-message-${this.#isHorizontal ? 'horizontal' : 'vertical'}`);
    return message;
  }

  protected createContent(): HTMLElement {
    const cards = this.payload.cards.map((card, index) => createCard(this.util, card, this.#cardActions[index] ?? []));
    if (this.#isHorizontal) return new CardStrip(this.util, cards).element;
    const content = this.util.createDiv(['card-message-content']);
    const list = this.util.createDiv(['card-message-cards']);
    list.append(...cards);
    content.append(list);
    return content;
  }

  /** Returns the cards without a bubble, because each card is a bubble itself. */
  protected override createBubble(content: HTMLElement): HTMLElement {
    return content;
  }

  protected override get allActions(): readonly MessageAction[] {
    // Adds the card actions, which the base class wasn't given in its payload.
    return [...this.#cardActions.flat(), ...super.allActions];
  }

  get #isHorizontal(): boolean {
    // A single card has nothing to scroll to, so it gets the column even if the layout is
    // "horizontal".
    return this.payload.layout === 'horizontal' && this.payload.cards.length > 1;
  }
}
