import type { model } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import type { AddedItem } from '../../shell/navigationParameters.ts';
import { VkRouter } from '../../shell/router.ts';
import { CREATE_BACK, CREATE_SAVE, EDIT_BACK, EDIT_SAVE } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Form that the assistant has opened. The assistant expects a message when the user saves or leaves it. */
export interface AssistantHandover {
  readonly type: 'create' | 'edit';
  /** Type of the dialog that led to the form. */
  readonly formType?: string;
  readonly resource?: string;
  readonly rows?: model.CollectionOfRows;
  readonly row?: model.CollectionOfRows;
  readonly child?: unknown;
  readonly messageType?: string;
  /** Values that the user has already given for an existing record. */
  readonly changes?: Readonly<Record<string, unknown>>;
  /** Items that the user has asked the assistant to add to an existing record. */
  readonly addedItems?: readonly AddedItem[];
  /** True if the new record contains values that the user has said. They count as unsaved input. */
  readonly isPrepared?: boolean;
  /** Says why the form opens, if users may not expect it. */
  readonly notice?: string;
}

/** Form that the assistant has requested. As soon as the form opens, it's stored under the id of its state. */
export const assistantForm = new HandOver<AssistantHandover>(Constants.BOT_NAVIGATION_KEY);

/**
 * Must be called for each screen that opens. Only the first one after the assistant's request is the assistant's form.
 */
export function trackAssistantForm(stateId: string): void {
  const requestedForm = assistantForm.take();
  if (requestedForm) assistantForm.put(requestedForm, stateId);
}

const preparedForms: readonly (string | undefined)[] = ['useCreateForms', 'confirmCreateAfterNoResponse'];

/** Returns the record that the assistant has filled in for its form. */
export function findPreparedRow(): model.Row | undefined {
  const openForm = assistantForm.peek(VkRouter.getInstance().getCurrentStateId());
  const isPrepared = openForm?.type === 'create' || preparedForms.includes(openForm?.formType);
  return isPrepared ? openForm?.rows?.rows[0] : undefined;
}

/** Whether that record contains values of the user, and not only of the record in the conversation. */
export function hasSpokenValues(): boolean {
  const openForm = assistantForm.peek(VkRouter.getInstance().getCurrentStateId());
  return openForm?.isPrepared === true || preparedForms.includes(openForm?.formType);
}

/** Returns the assistant's message about its form. Empty for other forms. */
export const findFormNotice = (): string =>
  assistantForm.peek(VkRouter.getInstance().getCurrentStateId())?.notice ?? '';

/** Returns the values that the user has already given the assistant for the record in its form. */
export const findRequestedChanges = (): Readonly<Record<string, unknown>> =>
  assistantForm.peek(VkRouter.getInstance().getCurrentStateId())?.changes ?? {};

/** Returns the items that the form should add to the record. */
export const findRequestedItems = (): readonly AddedItem[] =>
  assistantForm.peek(VkRouter.getInstance().getCurrentStateId())?.addedItems ?? [];

/** Outcome of the assistant's form, stored until the chat reads it. */
export const assistantHandOver = new HandOver<AssistantHandover>(Constants.BOT_ISSUE_MESSAGE);

function withFirst(collection: model.CollectionOfRows, row: model.Row): model.CollectionOfRows {
  const changed = collection.clone();
  changed.rows[0] = row;
  return changed;
}

function putRow({ rows, row }: AssistantHandover, saved: model.Row): Partial<AssistantHandover> {
  if (rows) return { rows: withFirst(rows, saved) };
  return row ? { row: withFirst(row, saved) } : {};
}

/** Call this when the user discards the assistant's form, so that the assistant doesn't offer its values again. */
export function discardPreparedRecord(): void {
  const stateId = VkRouter.getInstance().getCurrentStateId();
  const openForm = assistantForm.take(stateId);
  if (!openForm) return;
  const { rows: _, ...others } = openForm;
  assistantForm.put(others, stateId);
}

/** Notifies the assistant that the user saved or left the form that it opened. Does nothing for other forms. */
export function setMessageToBot(
  isSaved: boolean,
  row?: model.Row,
  stateId = VkRouter.getInstance().getCurrentStateId(),
): void {
  const openForm = assistantForm.take(stateId);
  if (!openForm) return;
  const [savedMessage, leftMessage] = openForm.type === 'create' ? [CREATE_SAVE, CREATE_BACK] : [EDIT_SAVE, EDIT_BACK];
  const outcome: AssistantHandover = {
    ...openForm,
    ...(isSaved && row && putRow(openForm, row)),
    messageType: isSaved ? savedMessage : leftMessage,
  };
  assistantHandOver.put(outcome);
}
