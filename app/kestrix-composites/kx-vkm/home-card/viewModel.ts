/*
 * Draws one card of the home page and turns taps on it into events, navigation or a web page.
 * Connecting the element, or a change of `item`, `lovData` or `skeleton`, leads to `processCard`,
 * which settles the resource name and the CSS class, then shows the skeleton or starts `#draw`.
 * That builds the card asynchronously and publishes it to the observables in one batch, and a
 * looked-up amount may follow later. Any newer request makes a running one outdated, so check
 * `isLatest` after each wait before writing shared state.
 */
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { LatestRequest } from 'kxs/kxlatestanswer';
import { batch, computed, observable } from 'kxs/kxobservable';
import { log } from 'vkcore';
import { say } from '../../../i18n/homeCards.ts';
import { handleNavigation } from '../../../navigation/actionHandler.ts';
import type { DrillActionDetail } from '../../../reports/reportDrill.ts';
import { Constants } from '../../../vocabulary/index.ts';
import { consumeTap, emitEvent } from '../shared/elementEvents.ts';
import { openWebLink } from '../shared/externalLinks.ts';
import { buildCard } from './buildCard.ts';
import type { Card } from './card.ts';
import { type HomeCardEvents, type HomeCardProperties, suggestionActions } from './contract.ts';
import type { CardSetting, HomeCardItem } from './item.ts';

/**
 * Keyed by resource name. The empty class of `visualization` counts as found, since the lookup
 * uses `??`; a name that isn't listed gets 'home-card'.
 */
const bodyClasses: Readonly<Record<string, string | undefined>> = {
  appointments: 'home-card appt',
  aroundMe: 'around-me-home-card background-illustration-14',
  dataVisualizationConfigs: 'bireport-home-card background-illustration-17',
  lumafact: 'luma-fact',
  salesSuggestions: 'home-card salesSuggestions',
  tasks: 'home-card tasks',
  visualization: '',
};

/** Types of cards that aren't a single button, since they have their own links and buttons. */
const typesWithOwnButtons = ['lumafact', 'salesSuggestions', 'visualization'];

/**
 * Shown before the first draw and when `buildCard` returns nothing, so that code reading `card`
 * needn't check for undefined.
 */
const noCard: Card = { type: '', header: '', label: '' };

export class homeCardViewModel implements ViewModel<HomeCardProperties> {
  readonly cardId: string;
  readonly showHideView: boolean;
  readonly card = observable(noCard);
  readonly amount = observable('');
  readonly renderCard = observable(false);
  /** Stays true after the `skeleton` property has become false, until the card can replace the skeleton. */
  readonly showSkeleton = observable(false);
  readonly homeCard = observable('');
  /** Charts read their data when they're added to the page, so new data needs a new element. */
  readonly charts = computed(() => (this.card.value.chart ? [this.card.value.chart] : []));
  readonly itemKey = computed(() => this.card.value.itemKey);
  readonly canOpen = computed(() => !this.card.value.noRecords && !typesWithOwnButtons.includes(this.card.value.type));
  readonly translate = say;

  /**
   * Kept from item to item: once it has a value, only an item of type 'visualization' replaces it.
   */
  #resourceName: string | undefined;
  /**
   * The first setting found is kept, and later items are drawn and reported with it.
   */
  #cardSetting: CardSetting | undefined;
  /** If two items are processed at the same time, the later one wins. */
  readonly #latest = new LatestRequest();

  constructor(private readonly context: ViewModelContext<HomeCardProperties>) {
    const { element, properties, uniqueId } = context;
    element.classList.add('kx-vkm-component');
    this.cardId = `card_${uniqueId}`;
    this.showHideView = properties.showHideView ?? false;
    this.#resourceName = properties.resourceName;
  }

  readonly selectCard = (): void => {
    const { noRecords, type } = this.card.value;
    // Charts and news handle taps themselves: a chart shows the value of a point, and news open a web page.
    if (!noRecords && type !== 'lumafact' && type !== 'visualization')
      this.#raiseCardAction({ card: this.#cardSetting });
  };

  readonly apptLink = (event: Event): void => {
    // Otherwise the tap would go on to the listeners of enclosing elements, and one tap could
    // raise two actions.
    event.stopPropagation();
    this.#raiseCardAction({ renderList: true });
  };

  readonly openExternalURL = (event: Event): void => {
    event.preventDefault();
    openWebLink(this.card.value.news?.url);
  };

  readonly openLumafactListPage = (): void => this.#raiseCardAction({ card: this.#cardSetting });

  readonly reportDrill = ({ detail: reportDrillObject }: CustomEvent<DrillActionDetail>): void =>
    handleNavigation(
      Constants.NAVIGATION_ACTION_BIREPORT_DETAIL,
      Constants.REPORT_CONFIG_RESOURCE_NAME,
      undefined,
      undefined,
      {
        reportDrillObject,
        reportMetadata: { objectResource: this.context.properties.item?.objectResourceName },
      },
    );

  readonly suggestionActionClickHandler = (event: Event): void => {
    consumeTap(event);
    const { currentTarget: button } = event;
    // `currentTarget` is the element with the listener, so a tap on an icon inside the button
    // still finds the button's `data-action`. Names outside `suggestionActions` are ignored.
    const id = suggestionActions.find((name) => button instanceof HTMLElement && button.dataset.action === name);
    if (!id) return;
    // Hides the card at once, without waiting for the host. The next draw that yields a card shows
    // it again.
    if (id === 'dismissSuggestion') this.renderCard.value = false;
    this.#raise('cardButtonAction', { action: { id, value: id, actionTargetValue: id }, itemKey: this.itemKey });
  };

  connected(): void {
    this.processCard(this.context.properties.item);
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (['item', 'lovData', 'skeleton'].includes(property)) this.processCard(this.context.properties.item);
  }

  processCard(item: HomeCardItem = {}): void {
    // Started even if only the skeleton will be shown, so that a draw still running can't replace
    // the skeleton with an old card.
    const isLatest = this.#latest.start();
    const setting = item.data?.cardSetting;
    // Without a `resourceName` property, an item whose setting has the resource 'tasks' gives
    // 'tasks' here, and so the class 'home-card tasks' below, unless the setting's type is 'list'.
    this.#resourceName = item.type === 'visualization' ? item.type : this.#resourceName || setting?.resource;
    this.#cardSetting ??= this.#resourceName === 'lumafact' ? item.cardSetting : setting;
    this.homeCard.value =
      setting?.type === 'list' ? 'list-home-card' : (bodyClasses[this.#resourceName ?? ''] ?? 'home-card');
    if (this.context.properties.skeleton) this.showSkeleton.value = true;
    else void this.#draw(item, isLatest);
  }

  /** If this fails, the card stays as it was, and an amount keeps its first value. */
  async #draw(item: HomeCardItem, isLatest: () => boolean): Promise<void> {
    try {
      const card = await buildCard(item, {
        resourceName: this.#resourceName ?? '',
        cardSetting: this.#cardSetting,
        lovData: this.context.properties.lovData,
        showHideView: this.showHideView,
      });
      // Awaited before the card is published, so that the chart's code has run when its element is
      // added. Cards without a chart don't load it.
      if (card?.chart) await import('../bi-chart/index.ts');
      if (!isLatest()) return;
      // Subscribers see the four values change together, never a new card with the old amount.
      batch(() => {
        this.card.value = card ?? noCard;
        this.amount.value = card?.primary?.value ?? '';
        this.renderCard.value = card !== undefined;
        this.showSkeleton.value = false;
      });
      // The card is already visible with its first amount while this runs. The item may change
      // meanwhile, hence the second check.
      const amount = await card?.lookUpAmount?.();
      if (amount !== undefined && isLatest()) this.amount.value = amount;
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to render a card of the home page: ', error);
      // An outdated draw that fails must not remove the skeleton of a newer request.
      if (isLatest()) this.showSkeleton.value = false;
    }
  }

  #raiseCardAction(extraDetail: Pick<HomeCardEvents['cardAction'], 'card' | 'renderList'>): void {
    const { type, header } = this.card.value;
    this.#raise('cardAction', { type, header, ...extraDetail });
  }

  #raise<Type extends keyof HomeCardEvents>(type: Type, detail: HomeCardEvents[Type]): void {
    emitEvent(this.context.element, type, detail);
  }
}
