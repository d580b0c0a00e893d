/*
 * Adds month headings and the address checkbox to the base class that it shares with the
 * horizontal strip. When the base class reports arranged rows, each row gets its heading. The
 * checkbox has two sources of change, the user and the host, and both end in the same event.
 */
import type { ViewModelPropertyChange } from 'kxs/kxcomposite';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { RelatedStrip } from '../shared/strip/relatedStrip.ts';
import { bucketTitlesOf } from '../shared/strip/stripRows.ts';
import type { StripProperties } from '../shared/strip/stripTypes.ts';

export interface CardVerticalStripProperties extends StripProperties<TemplateItem> {
  /** Only for the strip named "Address". */
  showUseAccountAddressCheckbox?: boolean | undefined;
  /** A change emits "copyAccountAddress", like a tap on the checkbox. */
  copyPrimaryAddressValue?: boolean | undefined;
}

const addressStyle = 'mstyle108';

export class CardVerticalStripViewModel extends RelatedStrip<TemplateItem, CardVerticalStripProperties> {
  /**
   * Read once, when the instance is created, while `titleClass` checks the edit state each time.
   */
  readonly showsAddresses = this.properties.cardType === addressStyle;

  get titleClass(): string {
    if (this.properties.isEdit) return 'card-vertical-strip-title edit';
    return this.showsAddresses ? 'card-vertical-strip-title-address' : 'card-vertical-strip-title';
  }

  get hasAddressBox(): boolean {
    return this.title?.name === 'Address' && Boolean(this.properties.showUseAccountAddressCheckbox);
  }

  propertyChanged({ property, value }: ViewModelPropertyChange): void {
    if (property !== 'copyPrimaryAddressValue') return;
    const box = this.element.querySelector<HTMLInputElement>('.card-vertical-strip-check > input');
    // Without the checkbox on the page, a change by the host has no effect and emits nothing.
    if (!box) return;
    // After a tap, a checkbox no longer follows its attribute.
    box.checked = Boolean(value);
    // Emitted by hand, because setting `checked` from code fires no change event.
    emitEvent(this.element, 'copyAccountAddress', box.checked);
  }

  copyPrimaryAddress({ target }: Event): void {
    emitEvent(this.element, 'copyAccountAddress', target instanceof HTMLInputElement && target.checked);
  }

  /**
   * Titles and rows match by index. Rows without a title get an empty one, which also clears a
   * heading left from an earlier arrangement.
   */
  protected override onArranged(rows: readonly TemplateItem[]): void {
    const titles = bucketTitlesOf(rows);
    for (const [index, { bucketTitle }] of rows.entries()) bucketTitle.value = titles[index] ?? '';
  }
}
