import type { Row } from '../../model/row.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import type { Period } from '../contract/botResponse.ts';

/** An answer, and the request that led to it. */
export interface BotContext {
  readonly request: BotQueryRequest;
  /** Its rows can be replaced, for example when the user opens another page. */
  readonly response: BotQueryResult;
}

/**
 * How something came up in the conversation:
 * - `shown`: a single record was shown or named. It's selected until another record or several of them are shown.
 * - `saved`: the same, after the user has saved it.
 * - `listed`: one or several lists were shown. The user can choose from them by number.
 * - `several`: records were shown that have no numbers.
 * - `missing`: nothing was found.
 * - `unsaved`: a new record was opened in a form, or discarded.
 * - `refused`: a sentence wasn't understood.
 * - `misheard`: the same, but the sentence wasn't about anybody else.
 * - `unknown`: the same, but the sentence has named another person or customer, whom "him" and "there" can mean now.
 * - `another`: a sentence for another record like the selected one wasn't understood. "It" can mean either.
 * - `asked`: the assistant has asked for something that the user hasn't said.
 * - `named`: a sentence has named a day that it wasn't about, as in "she's back on Monday".
 */
type Manner =
  | 'shown'
  | 'saved'
  | 'listed'
  | 'several'
  | 'missing'
  | 'unsaved'
  | 'refused'
  | 'misheard'
  | 'unknown'
  | 'another'
  | 'asked'
  | 'named';

export interface Mention {
  readonly how: Manner;
  readonly types: readonly string[];
  readonly contexts: readonly BotContext[];
  readonly createdDate: number;
  readonly day?: Period | undefined;
}

/** Maximum number of mentions to remember. */
const MAX_MENTIONS = 50;

const isAnyOf =
  (...manners: readonly Manner[]) =>
  ({ how }: Mention): boolean =>
    manners.includes(how);

const isRecord = isAnyOf('shown', 'saved');
const isList = isAnyOf('listed');
const isAnswer = isAnyOf('shown', 'saved', 'listed', 'several');
const isInAgenda = isAnyOf('shown', 'saved', 'listed', 'missing');
const isRefusal = isAnyOf('refused', 'misheard', 'unknown');

export const rowsOf = ({ response }: BotContext): readonly Row[] => response.getRows()?.rows ?? [];

/** Remembers what came up in the conversation, in this order. "It", "her" and "the first one" refer to it. */
export class Mentions {
  #all: readonly Mention[] = [];

  static getInstance(): Mentions {
    return Runtime.current.getOfUser(Mentions);
  }

  add(how: Manner, types: readonly string[] = [], contexts: readonly BotContext[] = []): void {
    this.#all = [...this.#all, { how, types, contexts, createdDate: Date.now() }].slice(-MAX_MENTIONS);
  }

  addNamedDay(day: Period): void {
    this.#all = [...this.#all, { how: 'named' as const, types: [], contexts: [], createdDate: Date.now(), day }].slice(
      -MAX_MENTIONS,
    );
  }

  /** The last day that a sentence has named without being about it, and what came up since. */
  get namedDay(): { readonly day: Period; readonly since: readonly Mention[] } | undefined {
    const day = this.#all.findLast(isAnyOf('named'))?.day;
    return day && { day, since: this.#since(isAnyOf('named')) };
  }

  clear(): void {
    this.#all = [];
  }

  /** Returns a function that forgets everything that comes up from now on. */
  keep(): () => void {
    const all = this.#all;
    return () => {
      this.#all = all;
    };
  }

  #since(isStart: (mention: Mention) => boolean): readonly Mention[] {
    return this.#all.slice(this.#all.findLastIndex(isStart) + 1);
  }

  /** All answers, also those to which words can no longer refer. */
  get contexts(): readonly BotContext[] {
    return this.#all.flatMap(({ contexts }) => contexts);
  }

  /** Questions and records that came up, also questions to which nothing was found. */
  get agenda(): readonly Mention[] {
    return this.#all.filter(isInAgenda);
  }

  /** Answers with records to which words can refer. */
  get answers(): readonly Mention[] {
    return this.#all.filter(isAnswer);
  }

  /** The selected record. Undefined if several were shown since. */
  get selected(): Mention | undefined {
    return this.answers.slice(-1).find(isRecord);
  }

  /** Whether the selected record is the one that the user has just saved. */
  get isJustSaved(): boolean {
    return this.selected?.how === 'saved' && !this.#since(isAnswer).some(isAnyOf('unsaved', 'missing'));
  }

  /** All lists in the last answer with a list, also the empty ones. Each has its own numbers. */
  get lists(): readonly BotContext[] {
    return this.#all.findLast(isList)?.contexts ?? [];
  }

  /** Whether the selected record came up before the last list, too, as after "what else do I have tomorrow". */
  get isSelectedAgain(): boolean {
    const { answers, selected } = this;
    const listedAt = answers.findLastIndex(isList);
    const keysOf = (mention: Mention) => mention.contexts.flatMap(rowsOf).map((row) => row.getUniqueKey());
    const [key] = selected && listedAt === answers.length - 2 ? keysOf(selected) : [];
    return key !== undefined && answers.slice(0, listedAt).flatMap(keysOf).includes(key);
  }

  /** The lists whose records have numbers. After two tasks and "when do I see Eoin", "the first one" is a task. */
  get numbered(): readonly BotContext[] {
    const isSingle = ({ contexts }: Mention) =>
      contexts.some((context) => rowsOf(context).length === 1) &&
      contexts.every((context) => rowsOf(context).length < 2 && context.request.furtherProcessing !== undefined);
    return this.#all.findLast((mention) => isList(mention) && !isSingle(mention))?.contexts ?? this.lists;
  }

  /** The last question, if nothing was found. Numbers still refer to the list before. */
  get missing(): readonly BotContext[] {
    return this.#since(isAnswer).findLast(isAnyOf('missing'))?.contexts ?? [];
  }

  /** The last answer, if it has opened a form with a new record that the user has neither saved nor discarded. */
  get openForm(): BotQueryResult | undefined {
    return this.#all.slice(-1).find(isAnyOf('unsaved'))?.contexts[0]?.response;
  }

  /** Returns the last question or answer about records of a type. */
  findAgenda(type: string): readonly BotContext[] {
    const isMeant = ({ response }: BotContext) => response.resource === type;
    return this.agenda.findLast(({ contexts }) => contexts.some(isMeant))?.contexts ?? [];
  }

  /** Whether "him" and "there" can mean somebody whom a sentence has named that wasn't understood. */
  get isAboutUnknown(): boolean {
    return this.#since(isAnswer).some(isAnyOf('unknown'));
  }

  /** Whether the last sentence wasn't understood. */
  get isRefused(): boolean {
    return this.#all.slice(-1).some(isRefusal);
  }

  /** Customers and people in sentences since the last answer that weren't understood. */
  get unknown(): readonly Row[] {
    return this.#since(isAnswer)
      .filter(isAnyOf('unknown'))
      .flatMap(({ contexts }) => contexts.flatMap(rowsOf));
  }

  /** Whether the user has asked for other records since the last list, but wasn't understood. */
  get isListOutdated(): boolean {
    const isQuestion = isAnyOf('listed', 'missing');
    const listed = this.#all.findLast(isQuestion)?.types ?? [];
    const isOther = ({ types }: Mention) => types.length > 0 && !types.some((type) => listed.includes(type));
    return this.#since(isQuestion).filter(isRefusal).some(isOther);
  }

  /**
   * Whether "him" can mean somebody else than the last person: after a sentence that wasn't understood, such as "her
   * boss is Eoin", and after a question that the user hasn't answered.
   */
  get isInDoubt(): boolean {
    return this.#since(isAnswer).some(isAnyOf('refused', 'unknown', 'asked'));
  }

  /** Returns the types that came up in these ways since the last record or list. The latest is the first. */
  typesOf(...manners: readonly Manner[]): readonly string[] {
    const mentions = this.#since(isAnswer).filter(isAnyOf(...manners));
    return mentions.toReversed().flatMap(({ types }) => types);
  }

  /** Records that were selected after the last list, which they can come from. */
  get recordsSinceList(): readonly Row[] {
    return this.#since(isList)
      .filter(isRecord)
      .flatMap(({ contexts }) => contexts.flatMap(rowsOf));
  }

  /** The last list, and the records that were shown since. The latest is the first. */
  get latestAnswers(): readonly Mention[] {
    const { answers } = this;
    return answers.slice(Math.max(answers.findLastIndex(isList), 0)).toReversed();
  }

  /** All records that were selected, also those that the user no longer means. The latest is the first. */
  get records(): readonly Row[] {
    const rows = this.#all.filter(isRecord).flatMap(({ contexts }) => contexts.flatMap(rowsOf));
    return rows.toReversed();
  }
}
