/*
 * Decides whether a message is complete enough to be sent. Small tests for texts, lists and
 * objects are combined into one test per message type. `isValidMessage` first checks the payload
 * and its actions, then looks up the test for the payload's type.
 */
import { type ChatMessage, isMessagePayload, isObject, MessageType } from './messages.ts';

type Test = (value: unknown) => boolean;

const isText: Test = (value) => typeof value === 'string' && value !== '';

/**
 * An empty list fails, so tables, forms and cards need at least one entry.
 */
const isListOf =
  (test: Test): Test =>
  (value) =>
    Array.isArray(value) && value.length > 0 && value.every(test);

/** Returns a test for objects whose members pass these tests. A missing member is tested as undefined. */
const hasMembers =
  (tests: Readonly<Record<string, Test>>): Test =>
  (value) =>
    isObject(value) && Object.entries(tests).every(([name, test]) => test(value[name]));

/**
 * Actions are optional: undefined, null and an empty list pass. Any entry needs a truthy type and
 * a label that isn't empty.
 */
const areActions: Test = (value) =>
  value === undefined ||
  value === null ||
  (Array.isArray(value) && value.every(hasMembers({ type: Boolean, label: isText })));

const areRows = isListOf(
  hasMembers({
    fields: isListOf(hasMembers({ displayType: (type) => type === 'link' || type === 'text', label: isText })),
  }),
);
const table = { headings: isListOf(hasMembers({ label: isText })), rows: areRows };
/**
 * `formColumns` is required and compared strictly, so a missing count or the string "2" fails.
 */
const form = { forms: areRows, formColumns: (count: unknown) => count === 1 || count === 2 };
/**
 * Unlike `Boolean`, this accepts 0, which is a valid latitude or longitude.
 */
const hasValue: Test = (value) => value !== undefined && value !== null;

/** Requirements of each message type that can be sent. */
const testsByType: ReadonlyMap<unknown, Test> = new Map([
  [MessageType.Text, hasMembers({ text: isText })],
  [MessageType.Postback, hasMembers({ postback: Boolean })],
  [MessageType.Attachment, hasMembers({ attachment: hasMembers({ type: isText, url: isText }) })],
  [MessageType.Location, hasMembers({ location: hasMembers({ latitude: hasValue, longitude: hasValue }) })],
  [
    MessageType.Card,
    hasMembers({ layout: isText, cards: isListOf(hasMembers({ title: isText, actions: areActions })) }),
  ],
  [MessageType.Table, hasMembers(table)],
  [MessageType.Form, hasMembers(form)],
  [MessageType.TableForm, hasMembers({ ...table, ...form })],
  [MessageType.CloseSession, isObject],
  [MessageType.SessionClosed, isObject],
]);

const haveValidActions = hasMembers({ actions: areActions, globalActions: areActions });

/** Whether a message can be sent. */
export function isValidMessage(message: unknown): message is ChatMessage {
  const payload = isObject(message) ? message.messagePayload : undefined;
  if (!isMessagePayload(payload) || !haveValidActions(payload)) return false;
  // Types without an entry in the map are rejected.
  return testsByType.get(payload.type)?.(payload) ?? false;
}
