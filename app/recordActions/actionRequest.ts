import type { model } from 'vkcore';
import type { ActionContext } from '../layout/contextualAction.ts';
import type { ChildObject, ContactParams, RelatedObject } from '../shell/navigationParameters.ts';

/** Action of a layout, together with the user's choice if the action asked a question. */
export interface ChosenAction {
  /** Code that determines what the action does. */
  readonly value?: string | undefined;
  /** Name in the application definition. For a method of the server, this is the method's name. */
  readonly name?: string | undefined;
  readonly context?: ActionContext | undefined;
  readonly childActionSelected?: { readonly id: string; readonly name?: string | undefined } | undefined;
  /** Phone number to call, or address to write to. */
  readonly actionTargetValue?: string | undefined;
}

export interface RelatedRecord extends RelatedObject {
  readonly rowObject: model.Row;
  readonly itemKey?: ChildObject['itemKey'];
}

/** Describes where the screen shows the record, and for which part of it the action is. */
export interface ActionParameters {
  /** Key under which the store reports the result of a write. */
  readonly stateId: string;
  /** "list", "home", "recents" or "detail". */
  readonly storeType?: string | undefined;
  readonly key?: unknown;
  /** If set, the action is for this item in one of the record's child collections. */
  readonly childObject?: ChildObject | undefined;
  /** If set, the action is for this record of a related list. */
  readonly relatedObject?: RelatedRecord | undefined;
  readonly labelSingular?: string | undefined;
  readonly childActionName?: string | undefined;
  /**
   * `outbound`, `type` and `params` describe a call or message that just took place outside the app and is now being
   * logged.
   */
  readonly outbound?: boolean | undefined;
  readonly type?: string | undefined;
  readonly params?: ContactParams | undefined;
}

export interface ActionRequest extends ActionParameters {
  readonly action: ChosenAction;
  readonly objectName: string;
  readonly row: model.Row;
}

/** True if a child item was changed in the record. "deleted" if the record itself is being deleted. */
export type ActionResult = true | 'deleted' | undefined;

/** Returns the record that the action is for: one from a related list, or the screen's own record. */
export function getTargetRecord({ objectName, row, relatedObject }: ActionRequest) {
  return relatedObject ? { objectName: relatedObject.name, row: relatedObject.rowObject } : { objectName, row };
}

/**
 * Returns the record that a conversation was about. If the action is for a related contact, the user talked to that
 * person about the screen's record. Any other related record was the topic itself.
 */
export function findTopic(request: ActionRequest): model.Row {
  return request.relatedObject?.name === 'contacts' ? request.row : getTargetRecord(request).row;
}
