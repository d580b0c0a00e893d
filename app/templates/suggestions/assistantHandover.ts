import type { model } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import { VkRouter } from '../../shell/router.ts';
import { Constants } from '../../vocabulary/index.ts';

/** The assistant opened a form, and waits to hear how that ended. */
export interface AssistantHandover {
  readonly type: 'create' | 'edit';
  /** Of the dialog that led to the form. */
  readonly formType?: string;
  readonly resource?: string;
  readonly rows?: model.CollectionOfRows;
  readonly row?: model.CollectionOfRows;
  readonly child?: unknown;
  readonly messageType?: string;
}

const { CREATE_SAVE, CREATE_BACK, EDIT_SAVE, EDIT_BACK } = Constants;

/** Waits for the form, and lies under the id of its state from when that opens. */
export const begunByAssistant = new HandOver<AssistantHandover>(Constants.BOT_NAVIGATION_KEY);

/** To be called for each screen that opens. Forms that the user opens after the assistant's have nothing to tell it. */
export function openForAssistant(stateId: string): void {
  const begun = begunByAssistant.take();
  if (begun) begunByAssistant.leave(begun, stateId);
}

const preparedForms: readonly (string | undefined)[] = ['useCreateForms', 'confirmCreateAfterNoResponse'];

/** The record that the assistant has filled in for the form which it opened. */
export function findPreparedRow(): model.Row | undefined {
  const begun = begunByAssistant.peek(VkRouter.getInstance().getCurrentStateId());
  const isPrepared = begun?.type === 'create' || preparedForms.includes(begun?.formType);
  return isPrepared ? begun?.rows?.rows[0] : undefined;
}

/** Waits for the chat. */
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

/** Tells the assistant whether the user saved what it had begun, or went back. Does nothing for the user's own forms. */
export function setMessageToBot(
  isSaved: boolean,
  row?: model.Row,
  stateId = VkRouter.getInstance().getCurrentStateId(),
): void {
  const begun = begunByAssistant.take(stateId);
  if (!begun) return;
  const [saved, left] = begun.type === 'create' ? [CREATE_SAVE, CREATE_BACK] : [EDIT_SAVE, EDIT_BACK];
  const ended: AssistantHandover = {
    ...begun,
    ...(isSaved && row && putRow(begun, row)),
    messageType: isSaved ? saved : left,
  };
  assistantHandOver.leave(ended);
}
