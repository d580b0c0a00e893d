import { Message, type MessageRecord } from 'kxs/kxmessaging';

const severities = { 1: 'confirmation', 2: 'info', 3: 'warning', 4: 'error', 5: 'error' } as const;

/** Converts messages to the form that the fields of `vdom-components` expect. */
export const toFieldMessages = (messages: readonly MessageRecord[] = []) =>
  messages.map(({ severity, summary, detail }) => ({
    severity: severities[Message.getSeverityLevel(severity)],
    detail: detail || summary,
  }));
