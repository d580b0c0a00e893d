import { LatestRequest } from 'kxs/kxlatestanswer';
import { type Observable, observable } from 'kxs/kxobservable';
import { bot, log, screens, state } from 'vkcore';
import type { BotMessageItem, BotOption, HomePayload } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import type { CardLists } from '../kestrix-composites/kx-vkm/home-card/index.ts';
import { getItems } from '../userAccess/navigatorItems.ts';
import { Constants } from '../vocabulary/index.ts';
import { describeAnswer } from './answers.ts';
import { type Answer, textIn } from './messageTexts.ts';
import { findFirstOpenMessage, rememberFirstVisit } from './openQuestion.ts';
import { makeRecordEntry, type RecordEntry } from './recordEntry.ts';
import { getTranslatedText } from './texts.ts';
import { handleTipMessages } from './tips.ts';

/** Returns the home page's card for the message's records. Undefined if the user has no such card. */
async function constructHomeCard({ resourceName, rows }: bot.BotMessage): Promise<HomePayload | undefined> {
  const cards = (await screens.HomePageCardsLoader.getInstance().getHomeQueries()) ?? [];
  // Skips report charts, which have the same `resource` as the card for the list of reports.
  const found = cards.find(({ resource, type }) => resource === resourceName && type !== 'visualization');
  if (!found) return undefined;
  const { aggregationField, ...setting } = found;
  // The card can add up opportunities itself. Other sums must be in the answer.
  const hasSum = found.resource === 'opportunities' || Array.isArray(rows?.aggregations);
  const cardSetting = { ...setting, ...(hasSum && aggregationField && { aggregationField }) };
  const item =
    cardSetting.type === 'list' ? (await getItems(true)).find(({ name }) => name === resourceName) : undefined;
  const data = { cardSetting, ...(rows && { rows }), ...(item && { label: item.label, icon: item.icon }) };
  return { isBot: true, data, lovData: await findLists(found.resource) };
}

/** Returns the lists of values that cards for this type need. */
async function findLists(resource: string | undefined): Promise<CardLists> {
  if (resource !== 'appointments') return {};
  const types = await bot.BotLovProvider.getInstance().getLov(resource, 'ActivityTypeCode');
  return { ActivityTypeCode: types.map((type) => ({ ...type })) };
}

/** Chat entries of one message. */
interface MessageEntries {
  readonly items: readonly BotMessageItem[];
  /** Whether the user can still answer with the message's buttons and cards. */
  readonly isOpen: Observable<boolean>;
  readonly cards: RecordEntry | undefined;
}

/** Whether the message belongs to a briefing, which has a message for each type of record. */
const isBriefing = (message: bot.BotMessage | undefined): boolean =>
  message?.responseType instanceof bot.PredefinedQueryResponseType &&
  message.responseType.predefinedQuery === bot.BotQueryTypes.SALES_BRIEFING;

/** Whether the message only says how to continue with a list. */
const isListHint = ({ userAction }: bot.BotMessage): boolean =>
  userAction instanceof bot.MessageUserAction && userAction.message === Constants.BOT_DISPLAY_MESSAGE_CHOOSE;

/**
 * Converts the messages of the conversation to entries in the chat. Each message keeps its entries, so that their
 * elements stay on the page.
 */
export class ChatEntries {
  readonly #entriesById = new Map<string, Promise<MessageEntries>>();
  readonly #stopFollowing: () => void;
  readonly #latestBuild = new LatestRequest();
  #hasEnded = false;

  constructor(private readonly stateId = 'chatbot') {
    rememberFirstVisit();
    this.#stopFollowing = state.follow(
      ({ row }) => row,
      () => void this.refreshCards(),
    );
  }

  /** Returns undefined if this method was called again in the meantime. */
  async build(conversation: readonly bot.BotMessage[]): Promise<readonly BotMessageItem[] | undefined> {
    const isLatest = this.#latestBuild.start();
    // Users only need the hint below their first list.
    const firstHint = conversation.find(isListHint);
    const messages = conversation.filter((message) => message === firstHint || !isListHint(message));
    this.#endEntriesExcept(messages);
    const all = await Promise.all(messages.map((message, index) => this.#getEntries(message, messages[index - 1])));
    if (!isLatest() || this.#hasEnded) return undefined;
    const openFrom = findFirstOpenMessage(messages);
    for (const [index, { isOpen }] of all.entries()) isOpen.value = index >= openFrom;
    return all.flatMap(({ items }) => items);
  }

  /** Updates the cards after their records have changed. */
  async refreshCards(): Promise<void> {
    // If a save is rejected, the store notifies its listeners a moment before it restores the old values.
    await new Promise((resolve) => setTimeout(resolve));
    for (const { cards } of await Promise.all(this.#entriesById.values())) if (!this.#hasEnded) cards?.refresh();
  }

  end(): void {
    this.#hasEnded = true;
    this.#stopFollowing();
    this.#endEntriesExcept([]);
  }

  #endEntriesExcept(messages: readonly bot.BotMessage[]): void {
    const keptIds = new Set(messages.map(({ id }) => id));
    for (const [id, entries] of this.#entriesById) {
      if (keptIds.has(id)) continue;
      this.#entriesById.delete(id);
      void entries.then(({ cards }) => cards?.end());
    }
  }

  #getEntries(message: bot.BotMessage, previousMessage: bot.BotMessage | undefined): Promise<MessageEntries> {
    const current = this.#entriesById.get(message.id);
    if (current) return current;
    const isOpen = observable(false);
    const isContinued = isBriefing(message) && isBriefing(previousMessage);
    const building = this.#createEntries(message, isOpen, isContinued).catch((error: unknown): MessageEntries => {
      log.VKCoreLogger.getLogger().error('Failed to show a chat message: ', error);
      const data = { payload: getTranslatedText('TBQ_ERROR_UNK'), isBot: true } as const;
      return { items: [{ type: 'error', data }], isOpen, cards: undefined };
    });
    this.#entriesById.set(message.id, building);
    return building;
  }

  async #createEntries(
    message: bot.BotMessage,
    isOpen: Observable<boolean>,
    isContinued: boolean,
  ): Promise<MessageEntries> {
    const { isBot, payload, displayLabel } = message;
    if (!isBot) {
      return { items: [{ type: 'user', data: { payload: textIn(payload), displayLabel } }], isOpen, cards: undefined };
    }
    const described = await describeAnswer(message);
    const answer = isContinued ? { ...described, text: undefined } : described;
    const [cards, home, tip] = await Promise.all([
      answer.cards && answer.cards !== 'home' ? makeRecordEntry(message, this.stateId) : undefined,
      answer.cards === 'home' ? constructHomeCard(message) : undefined,
      handleTipMessages(message),
    ]);
    const items: BotMessageItem[] = [];
    const type = answer.isError ? 'error' : 'header';
    const addText = ({ text, lines = [], spokenLines = lines, options = [] }: Omit<Answer, 'cards'>, id: string) => {
      if (!text && lines.length === 0 && options.length === 0) return;
      const data = {
        id: `${message.id}-${id}`,
        payload: text,
        payloadList: lines,
        spokenLines,
        displayList: options,
        isBot: true,
        isOpen,
      } as const;
      items.push({ type, data });
    };
    for (const [index, text] of (answer.before ?? []).entries()) addText({ text }, `before-${index}`);
    // Buttons belong below the cards that they refer to.
    const optionsBelowCards: readonly BotOption[] = cards || home ? (answer.options ?? []) : [];
    addText(optionsBelowCards.length > 0 ? { ...answer, options: [] } : answer, 'text');
    if (cards) items.push({ data: { ...cards.data, isOpen }, drillDown: answer.cards !== 'choice' });
    if (home) items.push({ type: 'home', data: home, drillDown: true });
    addText({ options: optionsBelowCards }, 'options');
    if (tip) addText(tip, 'tip');
    return { items, isOpen, cards };
  }
}
