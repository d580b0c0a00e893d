/*
 * Feeds the address card from its `item`, which the getters read at each access. `lines` is the
 * source of both the link and the map that a tap opens, so the two agree on the address.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { unwrap } from 'kxs/kxobservable';
import { say } from '../../../i18n/recordSummary.ts';
import { isYes } from '../../../shell/formatting/formattingService.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import { openMap, toMapLink } from '../shared/externalLinks.ts';

export interface FormattedAddressProperties {
  /** Contains the kind of address in `secondaryItem`, and its lines in `tertiaryItem`, separated by "<BR>". */
  item?: TemplateItem | undefined;
}

export class AddressCardViewModel {
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<FormattedAddressProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  get isPrimary(): boolean {
    return isYes(unwrap(this.context.properties.item?.primaryIndicator?.rawValue));
  }

  get kind(): unknown {
    return unwrap(this.context.properties.item?.secondaryItem?.value);
  }

  get lines(): readonly string[] {
    const address = unwrap(this.context.properties.item?.tertiaryItem?.value);
    // Splitting an empty text would give one empty line, so a missing or empty address returns no
    // lines at all.
    return address ? String(address).split('<BR>') : [];
  }

  get mapLink(): string {
    return toMapLink(this.lines.join(' '));
  }

  openAddress(event: Event): void {
    // Keeps the browser from following the link itself, as `openMap` takes over.
    event.preventDefault();
    openMap(this.lines.join(' '));
  }
}
