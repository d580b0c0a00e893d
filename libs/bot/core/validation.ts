import { type ChatMessage, isMessagePayload, isObject, MessageType } from './messages.ts';

type Test = (value: unknown) => boolean;

const isText: Test = (value) => typeof value === 'string' && value !== '';

const isListOf =
  (test: Test): Test =>
  (value) =>
    Array.isArray(value) && value.length > 0 && value.every(test);

/** Returns a test for objects whose members pass these tests. A missing member is tested as undefined. */
const isWith =
  (tests: Readonly<Record<string, Test>>): Test =>
  (value) =>
    isObject(value) && Object.entries(tests).every(([name, test]) => test(value[name]));

const areActions: Test = (value) =>
  value === undefined ||
  value === null ||
  (Array.isArray(value) && value.every(isWith({ type: Boolean, label: isText })));

const areRows = isListOf(
  isWith({ fields: isListOf(isWith({ displayType: (type) => type === 'link' || type === 'text', label: isText })) }),
);
const table = { headings: isListOf(isWith({ label: isText })), rows: areRows };
const form = { forms: areRows, formColumns: (count: unknown) => count === 1 || count === 2 };
const isGiven: Test = (value) => value !== undefined && value !== null;

/** Requirements of each message type that can be sent. */
const testsByType: ReadonlyMap<unknown, Test> = new Map([
  [MessageType.Text, isWith({ text: isText })],
  [MessageType.Postback, isWith({ postback: Boolean })],
  [MessageType.Attachment, isWith({ attachment: isWith({ type: isText, url: isText }) })],
  [MessageType.Location, isWith({ location: isWith({ latitude: isGiven, longitude: isGiven }) })],
  [MessageType.Card, isWith({ layout: isText, cards: isListOf(isWith({ title: isText, actions: areActions })) })],
  [MessageType.Table, isWith(table)],
  [MessageType.Form, isWith(form)],
  [MessageType.TableForm, isWith({ ...table, ...form })],
  [MessageType.CloseSession, isObject],
  [MessageType.SessionClosed, isObject],
]);

const haveValidActions = isWith({ actions: areActions, globalActions: areActions });

/** Whether a message can be sent. */
export function isValidMessage(message: unknown): message is ChatMessage {
  const payload = isObject(message) ? message.messagePayload : undefined;
  if (!isMessagePayload(payload) || !haveValidActions(payload)) return false;
  return testsByType.get(payload.type)?.(payload) ?? false;
}
