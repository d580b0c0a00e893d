/*
 * Turns the payload of one chat entry into values for the view, and taps on its cards, options and
 * toggles into events on the element. The constructor reads the payload once and derives the
 * title, the strip layout and the option groups from it, so a payload assigned later isn't picked
 * up here. Observables inside the payload, such as `isOpen`, stay live. The handlers reduce
 * observable keys to plain ones, look up the row where the event needs it, and pass the result to
 * `#raise`. `openList` differs: it navigates directly and emits nothing.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed, unwrap } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import { handleNavigation } from '../../../navigation/actionHandler.ts';
import type { ItemKey } from '../../../shell/navigationParameters.ts';
import { findRowUsingKey } from '../../../templates/findItems.ts';
import { getCollectionOfRows } from '../../../templates/storeSlice.ts';
import { NAVIGATION_ACTION_MENU } from '../../../vocabulary/navigationActions.ts';
import type {
  StripCardSelectionDetail,
  StripContextualActionDetail,
  StripItemSelectionDetail,
  StripTitle,
  StripToggleDetail,
} from '../card-strip/index.ts';
import type { CardActionDetail } from '../home-card/index.ts';
import type { ToggleObjectiveDetail } from '../objective-picker/index.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { BotMessageEvents, BotMessageProperties, ChildDetails } from './contract.ts';
import type { BotOption, HomePayload, RecordsPayload, TextPayload, UserPayload } from './entryTypes.ts';

/** Combines all payloads. Each type of entry reads its own members. */
type Payload = UserPayload & TextPayload & HomePayload & RecordsPayload;

/** Styles of message and interaction cards, which need the full width. */
const verticalStyles = ['mstyle125', 'mstyle131'];

/** A line that is drawn as a separator. */
const RULE = '-';

/**
 * Second argument of the view's tap handler, which carries the tapped option in `data`.
 */
interface OptionRow {
  readonly data: BotOption;
}

/** Cards have observable keys, but events contain plain values. */
function plainKey(key: { readonly name: string; value?: unknown } | undefined): ItemKey | undefined {
  // Without a key the result is undefined, and the handlers then skip the search for a row.
  if (!key) return undefined;
  return { name: key.name, value: unwrap(key.value) };
}

type Strip = 'objectives' | 'vertical' | 'horizontal';

export class BotMessageModel {
  readonly kind: string;
  readonly payload: Payload;
  readonly title: StripTitle | undefined;
  /** True if the entry is a link to a list instead of a home card. */
  readonly isList: boolean;
  /** Layout of the records. Undefined for other entries. */
  readonly strip: Strip | undefined;
  readonly isAssistantText: boolean;
  readonly lines: readonly string[];
  /** Options that answer the question, followed by alternatives, such as skipping it. */
  readonly optionGroups: readonly (readonly BotOption[])[];
  readonly optionsStyle: string;
  readonly buttonStyle: string;
  /** True if the chat has moved on, so that this entry's question can't be answered any more. */
  readonly isAnswered = computed(() => this.payload.isOpen?.value === false);
  readonly RULE = RULE;

  constructor(private readonly context: ViewModelContext<BotMessageProperties>) {
    const { element, properties } = context;
    element.classList.add('kx-vkm-component');
    // The copy turns a missing payload into an empty object, so the reads below need no check.
    // It's shallow: rows and observables inside it are still shared with the host.
    const payload: Payload = { ...properties.payload };
    this.payload = payload;
    this.kind = properties.payloadType ?? '';
    this.isAssistantText = this.kind === 'header' || this.kind === 'error';
    this.isList = payload.data?.cardSetting?.type === 'list';
    this.lines = payload.payloadList ?? [];

    const { templateType = '', childProps, child, title, displayList = [] } = payload;
    const isVertical = verticalStyles.includes(templateType);
    // An entry without a kind holds records. The objective picker is checked first, and a template
    // that is neither that nor a vertical style, including a missing one, becomes horizontal.
    if (!this.kind) {
      this.strip = templateType === 'objectivePicker' ? 'objectives' : isVertical ? 'vertical' : 'horizontal';
    }
    // Also true for entries with a kind, because their strip is undefined. Just a horizontal strip
    // keeps the title from the payload. If `childProps` exists, its label is used even when it's
    // undefined, and `child` serves only when there is no `childProps`.
    const isNamedAfterChild = this.strip !== 'horizontal';
    this.title = isNamedAfterChild ? { ...title, label: childProps ? childProps.label : child } : title;

    // Inverted colors alone aren't enough: an option with `displayType: 'action'` and
    // `invertColor: true` stays among the answers.
    const isAlternative = ({ displayType, invertColor }: BotOption) => displayType !== 'action' && invertColor === true;
    const groups = [displayList.filter((option) => !isAlternative(option)), displayList.filter(isAlternative)];
    // Drops empty groups, so three answers without an alternative give one group, and an empty
    // list gives none. The first group can therefore hold alternatives if there are no answers.
    this.optionGroups = groups.filter(({ length }) => length > 0);
    // A single saved search switches the layout of all options.
    const hasSearches = displayList.some(({ isSavedSearch }) => isSavedSearch);
    this.optionsStyle = hasSearches ? 'items-container-column-flex' : 'items-container';
    this.buttonStyle = hasSearches ? 'display-button-fit-content' : 'display-button';
  }

  optionSelected(_event: Event, { data: option }: OptionRow): void {
    this.#raise('displayListSelection', option);
  }

  openList(): void {
    handleNavigation(NAVIGATION_ACTION_MENU, this.payload.data?.cardSetting?.resource);
  }

  /**
   * The two flags come after the spread, so they win over members of the same name in the detail.
   */
  homeCardSelected({ detail }: CustomEvent<CardActionDetail>): void {
    this.#raise('itemSelection', { ...detail, drillDown: true, home: true });
  }

  /** When the question can't be answered any more, its cards open their records. */
  itemSelected({ detail: { itemKey, related } }: CustomEvent<StripItemSelectionDetail>): void {
    const key = plainKey(itemKey);
    const rows = getCollectionOfRows(this.#shownRows);
    const row = key && findRowUsingKey(rows, key);
    const drillDown = (this.context.properties.drillDown ?? false) || this.isAnswered.peek();
    // A drill-down carries the context of the child collection, while a choice carries the row's
    // position among the shown rows. The position is -1 if there is no key or no row matches it.
    const extraDetails = drillDown ? this.#childDetails : { index: row ? rows.indexOf(row) : -1 };
    this.#raise('itemSelection', { itemKey: key, related, drillDown, row, ...extraDetails });
  }

  cardSelected(event: CustomEvent<StripCardSelectionDetail>): void {
    // Comes before the check, so that the card's event stops here even when the question is
    // already answered and nothing is emitted.
    event.stopPropagation();
    if (this.isAnswered.peek()) return;
    const { itemKey, related, index } = event.detail;
    const key = plainKey(itemKey);
    const row = key && findRowUsingKey(getCollectionOfRows(this.#shownRows), key);
    this.#raise('cardSelection', { itemKey: key, related, index, row });
  }

  contextualActionSelected({ detail: { action, itemKey, related } }: CustomEvent<StripContextualActionDetail>): void {
    const key = plainKey(itemKey);
    const row = key && findRowUsingKey(getCollectionOfRows(this.payload.rows), key);
    this.#raise('contextualActionSelection', { action, itemKey: key, related, row, ...this.#childDetails });
  }

  toggleFavorite({ detail }: CustomEvent<StripToggleDetail>): void {
    this.#toggle('toggleFavorite', detail);
  }

  toggleTask({ detail }: CustomEvent<StripToggleDetail>): void {
    this.#toggle('toggleTask', detail);
  }

  toggleObjective({ detail }: CustomEvent<ToggleObjectiveDetail>): void {
    const { rows, resourceName } = this.payload;
    this.#raise('toggleObjective', { itemKey: plainKey(detail.itemKey), rows, resourceName });
  }

  showMore({ detail }: CustomEvent<StripTitle>): void {
    this.#raise('showMore', { ...detail, rows: this.#shownRows, ...this.#childDetails });
  }

  /**
   * Suggestions replace the rows as soon as the payload has them, even if their collection is
   * empty, since `??` falls back only on null or undefined.
   */
  get #shownRows(): model.CollectionOfRows | undefined {
    return this.payload.suggestionRows ?? this.payload.rows;
  }

  /**
   * Gives an empty object for records without a child collection, so that spreading it adds
   * nothing to the event.
   */
  get #childDetails(): ChildDetails {
    const { child, resourceName, parentRow, childProps } = this.payload;
    return child ? { isChild: child, resourceName, parentRow, childProps } : {};
  }

  #toggle(type: 'toggleFavorite' | 'toggleTask', { itemKey, relatedObject }: StripToggleDetail): void {
    this.#raise(type, { itemKey: plainKey(itemKey), relatedObject, rows: this.#shownRows });
  }

  /**
   * Ties the type of the detail to the name of the event, so that a mismatched pair doesn't
   * compile.
   */
  #raise<Type extends keyof BotMessageEvents>(type: Type, detail: BotMessageEvents[Type]): void {
    emitEvent(this.context.element, type, detail);
  }
}
