/*
 * Adds a row of stars to a text message, one for each action of the payload. The stars are radio
 * inputs with labels, and the number of filled ones can differ from the chosen rating while the
 * mouse is over them. Focusing a star only chooses it; a click on its label or the Enter key also
 * reports it as a press.
 */
import type { Action, TextPayload } from '../../core/messages.ts';
import type { MessageAction } from './actionComponent.ts';
import type { MessageContext } from './messageComponent.ts';
import { TextMessageComponent } from './textMessage.ts';

interface Star extends MessageAction {
  readonly input: HTMLInputElement;
  readonly label: HTMLLabelElement;
}

/** A question that the user answers with a star rating. */
export class FeedbackComponent extends TextMessageComponent {
  readonly #ratings: readonly Action[];
  readonly #ratingId: string;
  #stars: readonly Star[] = [];
  /**
   * Ratings count from 1, so 0 means that no star is chosen.
   */
  #currentRating = 0;

  constructor(context: MessageContext, payload: TextPayload) {
    // Withholds the actions from the base class, because they are shown as stars here.
    super(context, { ...payload, actions: [] });
    this.#ratings = payload.actions ?? [];
    this.#ratingId = this.util.createId('rating');
  }

  /**
   * Fills the stars up to the rating in the user's answer. If the answer isn't a rating, fills them up to the star that
   * the user last chose.
   */
  highlightRating(answer: string): void {
    // With five stars, "4" fills four. "7", "0" and "good" are no ratings here and lead back to
    // the chosen star.
    const rating = /^\d+$/.test(answer) ? Number(answer) : 0;
    this.#fillStars(rating >= 1 && rating <= this.#ratings.length ? rating : this.#currentRating);
  }

  protected override createContent(): HTMLElement {
    const content = this.util.createDiv();
    this.#stars = this.#ratings.map((action, index) => this.#createStar(action, index + 1));
    const root = this.util.createDiv(['rating-root']);
    const wrapper = this.util.createDiv(['rating-wrapper']);
    wrapper.append(...this.#stars.flatMap(({ input, label }) => [input, label]));
    root.append(wrapper);
    content.append(super.createContent(), root);
    this.#fillStars(this.#currentRating);
    return content;
  }

  protected override get allActions(): readonly MessageAction[] {
    return [...this.#stars, ...super.allActions];
  }

  #createStar(action: Action, rating: number): Star {
    const { util } = this;
    // A function as the replacement keeps characters such as "$&" in the label from being read as
    // a pattern.
    const title = this.translations.ratingStar.replace('{0}', () => action.label);
    const input = util.createElement('input', ['star-input', 'rating-hidden']);
    input.type = 'radio';
    input.id = `${this.#ratingId}-${rating}`;
    // The shared name makes the inputs one radio group, in which the arrow keys move the focus
    // from star to star.
    input.name = this.#ratingId;
    input.value = action.label;
    input.ariaLabel = title;
    const label = util.createElement('label', ['star-label']);
    label.htmlFor = input.id;
    label.title = title;
    label.append(util.createImageIcon({ icon: util.getIcon('rating'), iconCss: ['rating-star-icon'] }));

    const choose = () => {
      this.#currentRating = rating;
      this.#fillStars(rating);
    };
    const submit = () => this.reportPress({ type: action.type, label: action.label, payload: action.postback });
    // Arrow keys therefore change the filled stars without sending anything until Enter is
    // pressed.
    input.addEventListener('focus', choose);
    input.addEventListener('keydown', ({ code }) => {
      if (code === 'Enter') submit();
    });
    label.addEventListener('click', () => {
      // A label still gets clicks and mouse events when its input is disabled, so each handler
      // checks this itself.
      if (input.disabled) return;
      // Stores the rating before reporting it, so that highlightRating can fall back to it.
      choose();
      submit();
    });
    label.addEventListener('mouseover', () => {
      if (!input.disabled) this.#fillStars(rating);
    });
    label.addEventListener('mouseleave', () => {
      if (!input.disabled) this.#fillStars(this.#currentRating);
    });
    const setDisabled = (isDisabled: boolean) => () => {
      input.disabled = isDisabled;
    };
    return {
      input,
      label,
      isPostback: true,
      disable: setDisabled(true),
      enable: setDisabled(false),
      focus: () => input.focus(),
    };
  }

  #fillStars(rating: number): void {
    for (const [index, { input }] of this.#stars.entries()) {
      // A rating of 3 fills the indexes 0, 1 and 2, and 0 clears all stars.
      input.classList.toggle(this.util.cssClass('active'), index < rating);
    }
  }
}
