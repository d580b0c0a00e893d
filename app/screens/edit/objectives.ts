import { unwrap } from 'kxs/kxobservable';
import type { model } from 'vkcore';
import type {
  ObjectiveAddDetail,
  ObjectiveDeleteDetail,
  ObjectiveEditDetail,
} from '../../kestrix-composites/kx-vkm/objective-picker/index.ts';
import { findChildItems } from '../../navigation/recordFacts.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { Constants } from '../../vocabulary/index.ts';

const name = 'ActivityObjectives';

function find(row: model.Row, itemKey: ObjectiveDeleteDetail['itemKey'] | undefined) {
  return findChildItems(row, {
    name,
    ...(itemKey && { itemKey: { name: itemKey.name, value: unwrap(itemKey.value) } }),
  });
}

function create(row: model.Row, { newObjectiveText, newObjectiveCode }: ObjectiveAddDetail): Values {
  const isReport = row._getResourceName() === 'callReports';
  return {
    ...row.createNewChildRow(name),
    ObjectiveFreefmtText: newObjectiveText,
    ObjectiveCode: newObjectiveCode ?? null,
    // Users tick in a report what they have done, and in an appointment what they plan.
    CompletedFlag: isReport && Date.parse(String(row.get('ActivityStartDate'))) <= Date.now(),
  };
}

/**
 * Returns the saved objective with this code if the user has just removed it. A new one wouldn't be marked as
 * completed.
 */
function findRemoved(row: model.Row, code: unknown): Values | undefined {
  const saved = isEmpty(code) ? [] : itemsOf(row.getSnapshot(), name);
  const removed = saved.find(({ ObjectiveCode }) => ObjectiveCode === code);
  return removed && { ...removed };
}

/** Changes the objectives of the activity in a form. They are saved with the activity. */
export class Objectives {
  constructor(private readonly findForm: () => Pick<RecordForm, 'row' | 'options' | 'refresh' | 'edits'> | undefined) {}

  readonly add = ({ detail }: CustomEvent<ObjectiveAddDetail>): void => {
    const form = this.findForm();
    if (!form) return;
    const { row, options } = form;
    form.edits.begin(row);
    logGesture(Constants.ADD_OBJECTIVE, options.request.objectName);
    row.insertChildRow(name, findRemoved(row, detail.newObjectiveCode) ?? create(row, detail));
    form.refresh();
  };

  /** Called on each keystroke. The form already shows the text, so it isn't refreshed. */
  readonly rename = ({ detail }: CustomEvent<ObjectiveEditDetail>): void => {
    const form = this.findForm();
    if (!form) return;
    logGesture(Constants.EDIT_OBJECTIVE, form.options.request.objectName);
    form.edits.begin(form.row);
    const { items, index } = find(form.row, detail.itemKey);
    const objective = items[index];
    if (objective) objective.ObjectiveFreefmtText = detail.newText;
  };

  readonly remove = ({ detail }: CustomEvent<ObjectiveDeleteDetail>): void => {
    const form = this.findForm();
    if (!form) return;
    form.edits.begin(form.row);
    if (form.row.removeChildRow(name, find(form.row, detail.itemKey).index)) form.refresh();
  };
}
