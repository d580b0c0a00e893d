/*
 * Decides which parts of the strip are visible and sends its events. The getters read the current
 * properties on each access, while the two observables only ever switch from false to true, so a
 * title or strip once shown stays during later changes.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { maxShownCards, Strip } from '../shared/strip/strip.ts';
import type { StripTitle } from '../shared/strip/stripTypes.ts';

export interface TimelineStripProperties {
  /** If this is undefined when the strip is added to the page, the strip stays hidden. */
  items?: readonly TemplateItem[] | undefined;
  showCreate?: boolean | undefined;
  timelineTitle?: StripTitle | undefined;
}

export class timelineStripViewModel extends Strip implements ViewModel<TimelineStripProperties> {
  /** Stays true after the first list has arrived, so that the page doesn't jump while a list is fetched again. */
  readonly showStrip = observable(false);
  /**
   * Needs a title, and either a record or permission to create one, at the same moment.
   */
  readonly showTitle = observable(false);
  readonly timelineStripItemClickHandler = this.cardStripItemClickHandler;
  readonly #properties: TimelineStripProperties;

  constructor({ element, properties }: ViewModelContext<TimelineStripProperties>) {
    super(element);
    this.#properties = properties;
    element.classList.add('background-dark-texture-1');
  }

  get title(): StripTitle | undefined {
    return this.#properties.timelineTitle;
  }

  get items(): readonly TemplateItem[] {
    return this.#properties.items?.slice(0, maxShownCards) ?? [];
  }

  /**
   * Uses the full list, because items is already cut to maxShownCards and could never exceed it.
   */
  get viewAll(): boolean {
    return (this.#properties.items?.length ?? 0) > maxShownCards;
  }

  /**
   * Only this step can reveal the strip; propertyChanged doesn't, so a list that arrives later
   * leaves it hidden. An empty list counts as a list.
   */
  connected(): void {
    if (this.#properties.items) this.showStrip.value = true;
    this.propertyChanged();
  }

  propertyChanged(): void {
    if (this.title && (this.items.length > 0 || this.#properties.showCreate)) this.showTitle.value = true;
  }

  timelineStripCreateHandler(): void {
    emitEvent(this.element, 'timelineCreate', this.title);
  }

  viewAllAction(): void {
    emitEvent(this.element, 'timelineViewAll', this.title);
  }
}
