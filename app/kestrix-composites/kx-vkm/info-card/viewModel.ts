/*
 * Decides which fields an info card lists and how their values are styled, and emits the card's
 * events. The abstract class holds the shared logic, and the subclasses supply the class prefix, a
 * stricter flag test or an extra action. Lists, types and values may be observables, so they're
 * unwrapped at each use rather than stored.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable, type ReadonlyObservable, unwrap } from 'kxs/kxobservable';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { isEmpty } from '../../../templates/record.ts';
import type { ItemActionDetail } from '../bind-text/index.ts';
import { emitEvent } from '../shared/elementEvents.ts';

export interface InfoCardProperties {
  items?: readonly LayoutField[] | ReadonlyObservable<readonly LayoutField[]> | undefined;
  /** Limits each value to one line, to save room. */
  collapse?: boolean | undefined;
}

/** Also the detail of "infoIconCardAction". If there's an icon, only screen readers use the label. */
export interface InfoCardAction {
  readonly icon?: string | undefined;
  readonly label?: string | undefined;
}

export interface InfoIconCardProperties extends InfoCardProperties {
  primaryAction?: InfoCardAction | undefined;
}

const isFlag = (field: LayoutField): boolean => unwrap(field.type) === 'boolean';

/** `variant` is the prefix of the CSS classes. */
abstract class InfoCardViewModel implements ViewModel<InfoIconCardProperties> {
  /**
   * False until the element is connected, and not reset afterwards.
   */
  readonly showCard = observable(false);
  readonly isFlag = isFlag;
  readonly unwrap = unwrap;

  abstract readonly variant: 'info-column' | 'info-row' | 'info-card';

  constructor(protected readonly context: ViewModelContext<InfoIconCardProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  get fields(): readonly LayoutField[] | undefined {
    return unwrap(this.context.properties.items);
  }

  /**
   * With `collapse`, the row card gets 'info-row-items-container' and 'collapsed'.
   */
  get containerClasses(): Readonly<Record<string, boolean>> {
    return { [`${this.variant}-items-container`]: true, collapsed: Boolean(this.context.properties.collapse) };
  }

  get truncateClass(): string {
    return this.context.properties.collapse ? 'kx-vkm-multi-truncate' : '';
  }

  connected(): void {
    this.showCard.value = true;
  }

  /** Whether a flag is set. */
  isSet(field: LayoutField): boolean {
    const value = unwrap(field.value);
    return value === true || value === 'true';
  }

  /**
   * A flag is listed only if it's set, so false and 'Y' are both left out. Goes through `isSet`,
   * so a subclass that overrides it also changes the list.
   */
  isListed(field: LayoutField): boolean {
    return isFlag(field) ? this.isSet(field) : !isEmpty(unwrap(field.value));
  }

  /**
   * Goes by the display type, whereas `isFlag` goes by the type. Flags and links ignore
   * `collapse`; for other values, the column card replaces 'info-column-item-value' with
   * 'info-column-item-value-truncated' rather than adding a class.
   */
  valueClasses(field: LayoutField): string {
    const name = `${this.variant}-item-value`;
    switch (unwrap(field.displayType)) {
      case 'boolean':
        return `${name} ${name}-capitalized`;
      case 'url':
        return `${name} kx-vkm-multi-truncate`;
      default:
        return this.variant === 'info-column' && this.context.properties.collapse ? `${name}-truncated` : name;
    }
  }

  itemAction({ detail }: CustomEvent<ItemActionDetail>): void {
    emitEvent(this.context.element, 'itemAction', detail);
  }
}

export class infoColumnCardViewModel extends InfoCardViewModel {
  readonly variant = 'info-column';
}

export class infoRowCardViewModel extends InfoCardViewModel {
  readonly variant = 'info-row';

  /**
   * Accepts only the boolean, so a flag with the text 'true' is missing from the row card.
   */
  override isSet(field: LayoutField): boolean {
    return unwrap(field.value) === true;
  }
}

export class infoIconCardViewModel extends InfoCardViewModel {
  readonly variant = 'info-card';

  infoIconCardAction(): void {
    emitEvent(this.context.element, 'infoIconCardAction', this.context.properties.primaryAction);
  }
}
