/*
 * Reports back to the assistant how a form that it opened has ended. The handover waits in the
 * cache under one key. `setMessageToBot` takes it out, adds the outcome and, after a save, the
 * saved row, then stores the result under another key.
 */
import type { model } from 'vkcore';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { Constants } from '../vocabulary/index.ts';

/** The assistant opened a form, and waits to hear how that ended. */
export interface AssistantHandover {
  readonly type: 'create' | 'edit';
  readonly resource?: string;
  readonly rows?: model.CollectionOfRows;
  readonly row?: model.CollectionOfRows;
  readonly child?: unknown;
  readonly messageType?: string;
}

const { CREATE_SAVE, CREATE_BACK, EDIT_SAVE, EDIT_BACK } = Constants;

function withFirst(collection: model.CollectionOfRows, row: model.Row): model.CollectionOfRows {
  const changed = collection.clone();
  changed.rows[0] = row;
  return changed;
}

/**
 * Prefers `rows` if the handover has both collections. With neither, the saved row isn't passed
 * on.
 */
function putRow({ rows, row }: AssistantHandover, saved: model.Row): Partial<AssistantHandover> {
  if (rows) return { rows: withFirst(rows, saved) };
  return row ? { row: withFirst(row, saved) } : {};
}

/** Tells the assistant whether the user saved what it had begun, or went back. */
export function setMessageToBot(isSaved: boolean, row?: model.Row): void {
  const cache = ApplicationCacheService.getInstance();
  // Removes the handover as it reads it, so a second call finds nothing and reports nothing.
  const begun = cache.getAndDelete<AssistantHandover>(Constants.BOT_NAVIGATION_KEY);
  if (!begun) return;
  const [saved, left] = begun.type === 'create' ? [CREATE_SAVE, CREATE_BACK] : [EDIT_SAVE, EDIT_BACK];
  const ended: AssistantHandover = {
    ...begun,
    ...(isSaved && row && putRow(begun, row)),
    messageType: isSaved ? saved : left,
  };
  cache.set(Constants.BOT_ISSUE_MESSAGE, ended);
}
