import { randomUUID } from 'node:crypto';
import { Mailbox } from './mailbox.ts';
import { isJsonObject, type Json, type JsonObject } from './route.ts';

/** Something that users say, and what the assistant answers: texts, or payloads of other kinds. */
export interface Utterance {
  /** The whole text whatever its case, or a pattern. Left out, the answers are for all that nothing else fits. */
  readonly says?: string | RegExp;
  readonly answers: readonly (string | JsonObject)[];
}

const fallback: Utterance = { answers: ['Sorry, I did not understand that.'] };

/** Gets what the assistant says. */
type Listener = (frame: JsonObject) => void;

const messageOf = (answer: string | JsonObject, source: 'AGENT' | 'BOT' = 'BOT'): JsonObject => ({
  messagePayload: typeof answer === 'string' ? { type: 'text', text: answer } : answer,
  source,
  msgId: randomUUID(),
});

/** What kind of frame this is, as a method by which faults and the log tell them apart. */
export function methodOf(frame: Json): 'AUTH' | 'PING' | 'SEND' {
  const state = isJsonObject(frame) ? frame.state : undefined;
  if (!isJsonObject(state)) return 'SEND';
  return state.type === 'ping' ? 'PING' : 'AUTH';
}

/** The company's assistant, who answers from a table. */
export class Assistant {
  readonly #utterances: readonly Utterance[];
  readonly #lines = new Set<Listener>();
  readonly #mailboxes = new Map<string, Mailbox>();

  constructor(utterances: readonly Utterance[]) {
    this.#utterances = utterances;
  }

  /** How many clients are connected. One that asks for its messages counts for good. */
  get lineCount(): number {
    return this.#lines.size;
  }

  /** Says something unasked to everybody who is connected. */
  say(message: string | JsonObject, source?: 'AGENT' | 'BOT'): void {
    const frame = messageOf(message, source);
    for (const listener of [...this.#lines]) listener(frame);
  }

  /** Returns the function that hangs up. */
  connect(listener: Listener): () => void {
    this.#lines.add(listener);
    return () => this.#lines.delete(listener);
  }

  /** Of the client with this name, which connects by asking for it. */
  mailboxOf(client: string): Mailbox {
    const known = this.#mailboxes.get(client);
    if (known) return known;
    const mailbox = new Mailbox();
    this.#mailboxes.set(client, mailbox);
    this.connect((frame) => mailbox.put([frame]));
    return mailbox;
  }

  answer(frame: Json): readonly JsonObject[] {
    if (methodOf(frame) === 'PING') return [{ state: { type: 'pong' } }];
    const payload = isJsonObject(frame) ? frame.messagePayload : undefined;
    if (!isJsonObject(payload)) return [];
    if (payload.type === 'suggest') return [{ suggestions: this.#suggest(`${payload.query}`) }];
    if (payload.type === 'closeSession') return [messageOf({ type: 'sessionClosed' })];
    return this.#find(typeof payload.text === 'string' ? payload.text : '').answers.map((answer) => messageOf(answer));
  }

  #find(text: string): Utterance {
    const said = text.trim().toLowerCase();
    const fits = ({ says }: Utterance) => (typeof says === 'string' ? says.toLowerCase() === said : says?.test(text));
    return this.#utterances.find(fits) ?? this.#utterances.find(({ says }) => says === undefined) ?? fallback;
  }

  #suggest(query: string): readonly string[] {
    return this.#utterances.flatMap(({ says }) =>
      typeof says === 'string' && says.toLowerCase().includes(query.toLowerCase()) ? [says] : [],
    );
  }
}
