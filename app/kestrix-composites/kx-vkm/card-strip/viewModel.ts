import { observable, unwrap } from 'kxs/kxobservable';
import { templateCodes } from '../../../layout/templateCodes.ts';
import type { CardButtonActionDetail, CardItem, CardSelectionDetail } from '../card/index.ts';
import { raise } from '../shared/elementEvents.ts';
import { RelatedStrip } from '../shared/strip/relatedStrip.ts';
import { describeRow } from '../shared/strip/stripRows.ts';
import type { StripProperties } from '../shared/strip/stripTypes.ts';

export type CardStripProperties = StripProperties;

const darkTemplates: readonly string[] = ['mstyle114', 'mstyle105', 'mstyle129'];

/** The create box and the gap behind it: the strip begins with its first card, and the box waits before that. */
const createBoxRoom = 60;

export class cardStripViewModel extends RelatedStrip<CardItem, CardStripProperties> {
  readonly showStrip = observable(false);
  readonly mode = darkTemplates.includes(this.properties.cardType) ? 'dark' : 'light';
  readonly titleClass = { 'card-strip-title': true, dark: this.mode === 'dark', edit: this.properties.isEdit };
  readonly stripContainerStyle = {
    'card-strip-container': true,
    'background-dark-texture-1': this.mode === 'dark',
    'container-transparent': this.properties.mode === 'bot' || this.properties.cardType === templateCodes.suggestion,
  };
  #isPastCreateBox = false;
  #scrolling: ReturnType<typeof setTimeout> | undefined;

  readonly describe = (row: CardItem): unknown => describeRow(row, this.title?.labelSingular) || unwrap(row.ariaLabel);

  get hasCreateBox(): boolean {
    return Boolean(this.properties.showCreate && !this.properties.isEdit);
  }

  /** The card is then as wide as the window, so that the strip can be scrolled past its create box. */
  get hasOneCard(): boolean {
    return this.hasCreateBox && this.items.value.length === 1 && this.properties.mode !== 'bot';
  }

  override connected(): void {
    const { items, cardType } = this.properties;
    this.showStrip.value = Boolean(items) && cardType !== templateCodes.suggestion;
    super.connected();
  }

  override disconnected(): void {
    super.disconnected();
    clearTimeout(this.#scrolling);
    this.#isPastCreateBox = false;
  }

  cardButtonActionHandler({ detail }: CustomEvent<CardButtonActionDetail>): void {
    raise(this.element, 'cardButtonAction', detail);
  }

  cardSelection({ detail: { itemKey, index } }: CustomEvent<CardSelectionDetail>): void {
    raise(this.element, 'cardSelection', { itemKey, related: this.title, index });
  }

  /** Related records come later than their strip, and the box comes with them. */
  protected arranged(rows: readonly CardItem[]): void {
    const hasBox = this.hasCreateBox && rows.length > 0;
    if (hasBox && !this.#isPastCreateBox) {
      clearTimeout(this.#scrolling);
      this.#scrolling = setTimeout(() => this.#scrollPastCreateBox());
    }
    this.#isPastCreateBox = hasBox;
  }

  #scrollPastCreateBox(): void {
    const scroller = this.element.querySelector('.card-strip-items-container');
    if (scroller && this.hasCreateBox)
      scroller.scrollLeft = scroller.matches(':dir(rtl)') ? -createBoxRoom : createBoxRoom;
  }
}
