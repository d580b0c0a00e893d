import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { computed, observable, unwrap } from 'kxs/kxobservable';
import { readMailClient } from '../../../config/mailClient.ts';
import { say } from '../../../i18n/recordCard.ts';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { type ContactWay, contactWays, toContactLink } from '../shared/contactWays.ts';
import { type ButtonAction, buttonAction, consumeTap, emitEvent } from '../shared/elementEvents.ts';
import { openMap, openWebLink, toWebLink } from '../shared/externalLinks.ts';
import { openTappedLink, richText } from '../shared/richText.ts';
import { renderingOf } from './rendering.ts';

export interface BindTextProperties {
  item?: LayoutField | undefined;
  /** Unless this is empty, phone numbers and email addresses are shown next to their icons. */
  showText?: string | undefined;
  /** Only for flags. If undefined, the value is shown as usual. True shows only the label, and false shows nothing. */
  showBooleanLabelOnly?: boolean | undefined;
  /** Shows the label instead of the address for links that the layout declares as text. */
  showUrlLabel: boolean;
}

/**
 * Detail of "itemAction", which is emitted when the user taps a phone number, an email address, or the button of a
 * selector. For a selector, the detail is its field.
 */
export type ItemActionDetail = { readonly item: LayoutField; readonly action: ButtonAction } | LayoutField;

/** Returns the parts of an email or web address between which a line may end. */
const splitAddress = (text: string): readonly string[] => text.split(/(?=@)|(?<=[./?&=])(?=\w)/);

export class bindTextViewModel implements ViewModel<BindTextProperties> {
  readonly defaultMailClient = observable('');

  readonly rendering = computed(() => {
    const { item, showText, showBooleanLabelOnly } = this.context.properties;
    return item ? renderingOf(item, Boolean(showText), showBooleanLabelOnly ?? undefined) : 'nothing';
  });

  readonly richText = richText;
  readonly openTappedLink = openTappedLink;
  readonly splitAddress = splitAddress;
  readonly toWebLink = toWebLink;
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<BindTextProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  /** Never undefined, since bindings may still read it after the field was removed. */
  get item(): Partial<LayoutField> {
    return this.context.properties.item ?? {};
  }

  get text(): string {
    return String(unwrap(this.item.value) ?? '');
  }

  get contactWay(): ContactWay {
    const displayType = unwrap(this.item.displayType);
    return contactWays[displayType === 'email' || displayType === 'mobile' ? displayType : 'phone'];
  }

  get contactLink(): string {
    return toContactLink(this.contactWay, this.text, this.defaultMailClient.value);
  }

  get linkText(): string {
    const { label, rawDisplayType } = this.item;
    return (this.context.properties.showUrlLabel && rawDisplayType === 'text' && label) || this.text;
  }

  connected(): void {
    if (this.contactWay === contactWays.email) void this.#readMailClient();
  }

  anchorClickHandler(event: Event): void {
    consumeTap(event);
    const selection = getSelection();
    // With a mouse, selecting the text ends with a click.
    if (selection?.toString() && this.context.element.contains(selection.anchorNode)) return;
    const { item } = this.context.properties;
    if (item) this.#raise({ item, action: buttonAction(this.contactWay.actionType, this.text) });
  }

  /** Doesn't stop the event, so the host receives the tap too. */
  openAddress(): void {
    openMap(this.text);
  }

  openURL(event: Event): void {
    consumeTap(event);
    openWebLink(this.text);
  }

  itemAction(): void {
    const { item } = this.context.properties;
    if (item) this.#raise(item);
  }

  #raise(detail: ItemActionDetail): void {
    emitEvent(this.context.element, 'itemAction', detail);
  }

  async #readMailClient(): Promise<void> {
    this.defaultMailClient.value = await readMailClient();
  }
}
