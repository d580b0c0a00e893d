/*
 * Adds styles, row labels and two forwarded events to the base class that it shares with the
 * vertical strip. The color mode and the class maps are derived from the properties once, when the
 * instance is created, so a later change of the card type or the edit state doesn't reach them.
 * The getters and handlers read current values.
 */
import { observable, unwrap } from 'kxs/kxobservable';
import { templateCodes } from '../../../layout/templateCodes.ts';
import type { CardButtonActionDetail, CardItem, CardSelectionDetail } from '../card/index.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { RelatedStrip } from '../shared/strip/relatedStrip.ts';
import { describeRow } from '../shared/strip/stripRows.ts';
import type { StripProperties } from '../shared/strip/stripTypes.ts';

export type CardStripProperties = StripProperties;

const darkTemplates: readonly string[] = ['mstyle114', 'mstyle105', 'mstyle129'];

export class cardStripViewModel extends RelatedStrip<CardItem, CardStripProperties> {
  readonly showStrip = observable(false);
  /**
   * Must stay above the two class maps, which read it while the fields are initialized.
   */
  readonly mode = darkTemplates.includes(this.properties.cardType) ? 'dark' : 'light';
  readonly titleClass = { 'card-strip-title': true, dark: this.mode === 'dark', edit: this.properties.isEdit };
  readonly stripContainerStyle = {
    'card-strip-container': true,
    'background-dark-texture-1': this.mode === 'dark',
    'container-transparent': this.properties.mode === 'bot' || this.properties.cardType === templateCodes.suggestion,
  };

  /**
   * An empty description falls back on the row's own label.
   */
  readonly describe = (row: CardItem): unknown => describeRow(row, this.title?.labelSingular) || unwrap(row.ariaLabel);

  /** Whether there's a create button beside the title, where it can't scroll away. */
  get hasCreateBox(): boolean {
    return Boolean(this.properties.showCreate && !this.properties.isEdit);
  }

  override connected(): void {
    const { items, cardType } = this.properties;
    // An empty list still counts as present, because `[]` is truthy; only a missing one gives
    // false. The value is set before the base class connects.
    this.showStrip.value = Boolean(items) && cardType !== templateCodes.suggestion;
    super.connected();
  }

  cardButtonActionHandler({ detail }: CustomEvent<CardButtonActionDetail>): void {
    emitEvent(this.element, 'cardButtonAction', detail);
  }

  /**
   * Adds the title as `related`, which tells the host what list the card belongs to.
   */
  cardSelection({ detail: { itemKey, index } }: CustomEvent<CardSelectionDetail>): void {
    emitEvent(this.element, 'cardSelection', { itemKey, related: this.title, index });
  }
}
