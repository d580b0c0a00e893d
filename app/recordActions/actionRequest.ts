import type { model } from 'vkcore';
import type { ActionContext } from '../layout/contextualAction.ts';
import type { ChildObject, ContactParams, RelatedObject } from '../navigation/navigationParameters.ts';

/** An action of a layout, with what the user chose when it asked back. */
export interface ChosenAction {
  /** The code that says what is done. */
  readonly value?: string | undefined;
  /** What the application definition calls it. For a method of the server, that is the method's name. */
  readonly name?: string | undefined;
  readonly context?: ActionContext | undefined;
  readonly childActionSelected?: { readonly id: string; readonly name?: string | undefined } | undefined;
  /** The number to call, or the address to write to. */
  readonly actionTargetValue?: string | undefined;
}

export interface RelatedRecord extends RelatedObject {
  readonly rowObject: model.Row;
  readonly itemKey?: ChildObject['itemKey'];
}

/** Where the screen shows the record, and which part of it is meant. */
export interface ActionParameters {
  /** Under this key the store tells how a write went. */
  readonly stateId: string;
  /** "list", "home", "recents" or "detail". */
  readonly storeType?: string | undefined;
  readonly key?: unknown;
  /** The action is on this item of one of the record's child collections. */
  readonly childObject?: ChildObject | undefined;
  /** The action is on this record of a related list. */
  readonly relatedObject?: RelatedRecord | undefined;
  readonly labelSingular?: string | undefined;
  readonly childActionName?: string | undefined;
  /** This and the next two: what is logged took place outside the app just now. */
  readonly outbound?: boolean | undefined;
  readonly type?: string | undefined;
  readonly params?: ContactParams | undefined;
}

export interface ActionRequest extends ActionParameters {
  readonly action: ChosenAction;
  readonly objectName: string;
  readonly row: model.Row;
}

/** True: a child item was changed in the record. "deleted": the record itself is being deleted. */
export type ActionResult = true | 'deleted' | undefined;

/** The record of the related list where the action is on one, else the screen's own. */
export function subjectOf({ objectName, row, relatedObject }: ActionRequest) {
  return relatedObject ? { objectName: relatedObject.name, row: relatedObject.rowObject } : { objectName, row };
}

/** A related contact is whom the user talked to, about the screen's record. Any other related record was the topic itself. */
export function findTopic(request: ActionRequest): model.Row {
  return request.relatedObject?.name === 'contacts' ? request.row : subjectOf(request).row;
}
