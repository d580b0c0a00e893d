import { randomUUID } from 'node:crypto';
import { splitQuestions } from './language/plainQuestions.ts';
import { correctNames, isContact, type KnownNames, withNewJob } from './language/spokenNames.ts';
import { type Span, UserTime } from './language/spokenTimes.ts';
import { continuesQuestion, isAboutPast, understand } from './language/understanding.ts';
import { isJsonObject, type Json, type JsonObject } from './route.ts';
import { toTimeZone } from './timeZones.ts';

/** Sounds that people make while they think. */
const fillers = /(?<![\p{L}\p{N}'’-])(?:uh+m?|um+|erm?|eh+|em|h?mm+)(?![\p{L}\p{N}'’-])[,.…]*\s*/gu;

/** Frames queued for a client without a socket. */
class Mailbox {
  #frames: JsonObject[] = [];
  #notifyReader = () => {};

  put(frames: readonly JsonObject[]): void {
    this.#frames.push(...frames);
    if (frames.length > 0) this.#notifyReader();
  }

  /** Returns all queued frames. If there are none, waits for the next ones until the client leaves. */
  async take(clientLeft: AbortSignal): Promise<readonly JsonObject[]> {
    if (this.#frames.length === 0 && !clientLeft.aborted) {
      await new Promise<void>((resolve) => {
        this.#notifyReader = resolve;
        clientLeft.addEventListener('abort', () => resolve(), { once: true });
      });
    }
    // If the client has left, the frames must stay in the queue.
    return clientLeft.aborted ? [] : this.#frames.splice(0);
  }
}

/** A text that users may say, and the assistant's answers: texts, or payloads of other types. */
export interface Utterance {
  /** The whole text, ignoring case, or a pattern. Omit it to answer everything that no other utterance matches. */
  readonly says?: string | RegExp;
  readonly answers: readonly (string | JsonObject)[];
}

const fallback: Utterance = { answers: ['Sorry, I did not understand that.'] };

const settings = JSON.stringify({ enableConvCreates: true, enableUserRelevantSearch: false });

/** Returns only what the service has understood. The app itself finds the records and answers. */
const toUtterance = (analysis: JsonObject): Utterance => ({
  answers: [{ type: 'text', text: '', channelExtensions: { payload: JSON.stringify(analysis), settings } }],
});

function intentOf({ intentMatches }: JsonObject): unknown {
  const [match] = [isJsonObject(intentMatches) ? intentMatches.summary : undefined].flat();
  return isJsonObject(match) ? match.intent : undefined;
}

/** Returns the first period that an utterance contains, or several days of a question. */
function findPeriod({ entityMatches, ...analysis }: JsonObject): Span | undefined {
  // "I was in Cork yesterday" doesn't change what "the next day" means.
  if (intentOf(analysis) === 'None') return undefined;
  const { DATE, DURATION } = isJsonObject(entityMatches) ? entityMatches : {};
  const period = [DURATION, DATE].flat().find((value) => value !== undefined);
  const { startDate } = isJsonObject(period) ? period : {};
  // "Sunday and Monday" are one period in questions.
  const isQuestion = /^Get/.test(String(intentOf(analysis)));
  const last = isQuestion && DURATION === undefined ? [DATE].flat().at(-1) : period;
  const { endDate } = isJsonObject(last) ? last : {};
  return typeof startDate === 'number' && typeof endDate === 'number' ? { startDate, endDate } : undefined;
}

/** Returns the client's time zone. Undefined if the frame has none, or an unknown one. */
function findTimeZone(frame: Json): string | undefined {
  const profile = isJsonObject(frame) ? frame.profile : undefined;
  return isJsonObject(profile) ? toTimeZone(profile.timeZone) : undefined;
}

/** Called with each message from the assistant. */
type Listener = (frame: JsonObject) => void;

const messageOf = (answer: string | JsonObject, source: 'AGENT' | 'BOT' = 'BOT'): JsonObject => ({
  messagePayload: typeof answer === 'string' ? { type: 'text', text: answer } : answer,
  source,
  msgId: randomUUID(),
});

/** Returns the kind of a frame. Faults and the request log use it as the method. */
export function methodOf(frame: Json): 'AUTH' | 'PING' | 'SEND' {
  const state = isJsonObject(frame) ? frame.state : undefined;
  if (!isJsonObject(state)) return 'SEND';
  return state.type === 'ping' ? 'PING' : 'AUTH';
}

/** The company's assistant. It answers from a table of utterances. Without one, it analyzes the text. */
export class Assistant {
  /** Result of speech recognition, whatever users say: the server can't understand speech. */
  spokenText = 'Show me creamery accounts';
  /** Files that users have sent, by the ID at the end of their URLs. */
  readonly attachments = new Map<string, File>();
  readonly #utterances: readonly Utterance[];
  readonly #listeners = new Set<Listener>();
  readonly #mailboxes = new Map<string, Mailbox>();
  readonly #timeZones = new WeakMap<object, string>();
  /** Connections whose last question was about the past. */
  readonly #pastQuestions = new WeakSet<object>();
  /** Period of each connection's last question with one. */
  readonly #lastPeriods = new WeakMap<object, Span>();
  /** Connections whose last period is the new date of a record. "And the one on Saturday?" isn't in that week. */
  readonly #changedDates = new WeakSet<object>();

  /** `findNames` returns the names that users may say. */
  constructor(
    utterances: readonly Utterance[],
    private readonly findNames = (): KnownNames => ({ people: [], companies: [] }),
  ) {
    this.#utterances = utterances;
  }

  /** Number of connected clients. A client without a socket counts until the server ends. */
  get clientCount(): number {
    return this.#listeners.size;
  }

  /** Sends a message to every connected client, without a question from a user. */
  say(message: string | JsonObject, source?: 'AGENT' | 'BOT'): void {
    const frame = messageOf(message, source);
    for (const listener of [...this.#listeners]) listener(frame);
  }

  /** Returns the function that disconnects. */
  connect(listener: Listener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Returns the mailbox of a client without a socket. Such a client counts as connected from its first request. */
  mailboxOf(client: string): Mailbox {
    const existing = this.#mailboxes.get(client);
    if (existing) return existing;
    const mailbox = new Mailbox();
    this.#mailboxes.set(client, mailbox);
    this.connect((frame) => mailbox.put([frame]));
    return mailbox;
  }

  /**
   * Answers a frame. `connection` is the client's socket or mailbox. Its time zone is stored, since "tomorrow" depends
   * on it.
   */
  answer(frame: Json, connection: object): readonly JsonObject[] {
    const timeZone = findTimeZone(frame);
    if (timeZone) this.#timeZones.set(connection, timeZone);
    if (methodOf(frame) === 'PING') return [{ state: { type: 'pong' } }];
    const payload = isJsonObject(frame) ? frame.messagePayload : undefined;
    if (!isJsonObject(payload)) return [];
    if (payload.type === 'suggest') return [{ suggestions: this.#suggest(`${payload.query}`) }];
    if (payload.type === 'closeSession') return [messageOf({ type: 'sessionClosed' })];
    const text = typeof payload.text === 'string' ? payload.text : '';
    const questions =
      this.#utterances.length > 0 ? [text] : splitQuestions(text, (name) => isContact(name, this.findNames()));
    return questions.flatMap((question) => this.#find(question, connection).answers).map((answer) => messageOf(answer));
  }

  #find(spokenText: string, connection: object): Utterance {
    const text =
      this.#utterances.length > 0
        ? spokenText
        : withNewJob(correctNames(spokenText.replace(fillers, ''), this.findNames()), this.findNames());
    const utterance = text.trim().toLowerCase();
    const matches = ({ says }: Utterance) =>
      typeof says === 'string' ? says.toLowerCase() === utterance : says?.test(text);
    if (this.#utterances.length === 0) {
      const lastPeriod = this.#lastPeriods.get(connection);
      const isPast = isAboutPast(text, this.#pastQuestions.has(connection), lastPeriod);
      const isContinuation = continuesQuestion(text) && !this.#changedDates.has(connection);
      const time = new UserTime(new Date(), this.#timeZones.get(connection), lastPeriod, isContinuation);
      const analysis = understand(text, time, isPast);
      const period = findPeriod(analysis);
      if (period) this.#lastPeriods.set(connection, period);
      if (period && intentOf(analysis) === 'Update Sales Records') this.#changedDates.add(connection);
      else if (period) this.#changedDates.delete(connection);
      // After "what did we win this month" and "how much is that altogether", "and in November" is still about the
      // past.
      const isNewSubject =
        period || (isJsonObject(analysis.entityMatches) && analysis.entityMatches.VK_StandardObjects);
      if (isPast) this.#pastQuestions.add(connection);
      else if (isNewSubject) this.#pastQuestions.delete(connection);
      return toUtterance(text === spokenText ? analysis : { ...analysis, spokenQuery: spokenText });
    }
    return this.#utterances.find(matches) ?? this.#utterances.find(({ says }) => says === undefined) ?? fallback;
  }

  #suggest(query: string): readonly string[] {
    return this.#utterances.flatMap(({ says }) =>
      typeof says === 'string' && says.toLowerCase().includes(query.toLowerCase()) ? [says] : [],
    );
  }
}
