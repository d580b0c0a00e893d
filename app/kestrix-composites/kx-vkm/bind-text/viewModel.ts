import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { computed, observable, unwrap } from 'kxs/kxobservable';
import { readMailClient } from '../../../config/mailClient.ts';
import { say } from '../../../i18n/recordCard.ts';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { type ContactWay, contactWays, toContactLink } from '../shared/contactWays.ts';
import { type ButtonAction, buttonAction, consumeTap, raise } from '../shared/elementEvents.ts';
import { openMap, openWebLink, toWebLink } from '../shared/externalLinks.ts';
import { openTappedLink, richText } from '../shared/richText.ts';
import { renderingOf } from './rendering.ts';

export interface BindTextProperties {
  item?: LayoutField | undefined;
  /** Any text: numbers and mail addresses stand beside their icons. */
  showText?: string | undefined;
  /** For flags. Not set: as any other value. True: the label alone. False: nothing. */
  showBooleanLabelOnly?: boolean | undefined;
  /** A link that its layout calls a text shows its label. */
  showUrlLabel: boolean;
}

/** Of "itemAction": a link to a person was tapped, or the button of a selector, which sends its field alone. */
export type ItemActionDetail = { readonly item: LayoutField; readonly action: ButtonAction } | LayoutField;

export class bindTextViewModel implements ViewModel<BindTextProperties> {
  readonly defaultMailClient = observable('');

  readonly rendering = computed(() => {
    const { item, showText, showBooleanLabelOnly } = this.context.properties;
    return item ? renderingOf(item, Boolean(showText), showBooleanLabelOnly ?? undefined) : 'nothing';
  });

  readonly richText = richText;
  readonly openTappedLink = openTappedLink;
  readonly toWebLink = toWebLink;
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<BindTextProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  /** Bindings may run once more before they learn that the field was taken away. */
  get item(): Partial<LayoutField> {
    return this.context.properties.item ?? {};
  }

  get text(): string {
    return String(unwrap(this.item.value) ?? '');
  }

  get way(): ContactWay {
    const displayType = unwrap(this.item.displayType);
    return contactWays[displayType === 'email' || displayType === 'mobile' ? displayType : 'phone'];
  }

  get contactLink(): string {
    return toContactLink(this.way, this.text, this.defaultMailClient.value);
  }

  get linkText(): string {
    const { label, rawDisplayType } = this.item;
    return (this.context.properties.showUrlLabel && rawDisplayType === 'text' && label) || this.text;
  }

  connected(): void {
    if (this.way === contactWays.email) void this.#readMailClient();
  }

  anchorClickHandler(event: Event): void {
    consumeTap(event);
    const { item } = this.context.properties;
    if (item) this.#raise({ item, action: buttonAction(this.way.actionType, this.text) });
  }

  /** The host sees this tap too. */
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
    raise(this.context.element, 'itemAction', detail);
  }

  async #readMailClient(): Promise<void> {
    this.defaultMailClient.value = await readMailClient();
  }
}
