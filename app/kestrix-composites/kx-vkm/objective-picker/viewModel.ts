/*
 * Shows objectives in one of two modes, fixed at construction: edit mode lists the available codes
 * and the user's own texts, the other mode lists the record's objectives to complete. Changes of
 * the items or of the store's codes rebuild `rows` from cached row objects. User actions go the
 * other way, as events to the host, with just selection, typed text and completion shown before it
 * answers. Both text fields close by setting their flag first, since moving the focus calls their
 * handlers again.
 */
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { state } from 'vkcore';
import { say } from '../../../i18n/objectives.ts';
import { isSecondTap } from '../../../shell/doubleTaps.ts';
import type { Values } from '../../../templates/record.ts';
import { ACTION_DELETE } from '../../../vocabulary/recordActions.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { fieldAt, hasLeftField, isEnter, keepFocus } from './lineField.ts';
import type {
  Objective,
  ObjectiveAddDetail,
  ObjectiveDeleteDetail,
  ObjectiveEditDetail,
  ObjectivePickerProperties,
  ToggleObjectiveDetail,
} from './objectiveTypes.ts';
import { CodeRow, cacheRows, ObjectiveRow, type Row } from './rows.ts';

interface RowContext<Data> {
  readonly data: Data;
}

export class ObjectivePickerViewModel implements ViewModel<ObjectivePickerProperties> {
  readonly isEdit: boolean;
  readonly lovPath: readonly [slice: 'lov', objectName: string, attribute: string, member: 'data'];
  readonly rows = observable<readonly Row[]>([]);
  readonly isAdding = observable(false);
  unsubscribers: (() => void)[] = [];

  #codeEntries: readonly Values[] = [];
  /**
   * Text of the row tapped last, to tell a double tap from quick taps on two rows.
   */
  #tappedText = '';
  readonly #codeRowOf = cacheRows((entry: Values) => new CodeRow(entry));
  readonly #rowOf = cacheRows((objective: Objective) => new ObjectiveRow(objective));

  readonly keepFocus = keepFocus;
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<ObjectivePickerProperties>) {
    this.isEdit = Boolean(context.properties.isEdit);
    this.lovPath = ['lov', context.properties.objectName, 'ActivityObjectives.ObjectiveCode', 'data'];
    context.element.classList.add('kx-vkm-component', 'vkm-strip');
  }

  get label(): string {
    return this.context.properties.stripTitle?.label ?? '';
  }

  get objectives(): readonly Objective[] {
    return this.context.properties.items ?? [];
  }

  connected(): void {
    // Drops earlier subscriptions, so connecting twice doesn't follow the store twice.
    this.disconnected();
    const show = () => {
      this.populateObjectivesLov();
      this.#display();
    };
    const [, objectName, attribute] = this.lovPath;
    // The other mode shows no codes, so it doesn't follow them.
    if (this.isEdit) this.unsubscribers.push(state.follow(({ lov }) => lov[objectName]?.[attribute]?.data, show));
    show();
  }

  disconnected(): void {
    for (const unsubscribe of this.unsubscribers.splice(0)) unsubscribe();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property !== 'items') return;
    // The host's items are the truth again: typed text is dropped even if the host passes the same
    // objects, whose rows come from the cache.
    for (const objective of this.objectives) this.#rowOf(objective).discardTypedText();
    this.#display();
  }

  populateObjectivesLov(): void {
    const [slice, objectName, attribute, member] = this.lovPath;
    if (this.isEdit) this.#codeEntries = state.store.getState()[slice][objectName]?.[attribute]?.[member] ?? [];
  }

  displaySummaryViewItems(): void {
    this.rows.value = this.objectives.map(this.#rowOf);
  }

  displayEditViewItems(): void {
    const codes = this.#codeEntries.map(this.#codeRowOf);
    // Recomputed for every code, so this also removes a selection that the host didn't adopt. With
    // codes A and B and an objective for A, A becomes true and B false.
    for (const row of codes) row.isSelected.value = this.objectives.some((objective) => row.matches(objective));
    // Objectives with a code are represented by the code's row. If the list lacks that code, they
    // aren't shown here.
    this.rows.value = [...codes, ...this.objectives.map(this.#rowOf).filter((row) => row.isCustom)];
  }

  onClickObjectiveRow(event: Event, { data: row }: RowContext<Row>): void {
    // The rows are low, so two quick taps may also hit neighbors.
    const isRepeated = isSecondTap() && row.text === this.#tappedText;
    // Two quick taps on Demo count once, but Demo followed quickly by Pricing counts as two.
    this.#tappedText = row.text;
    if (isRepeated) return;
    if (row instanceof CodeRow) {
      // The row stays selected after this event, until the host passes new items.
      if (row.isSelected.peek()) this.deleteObjective(row);
      else this.addObjective(row.text, row.code);
    } else if (this.isEdit) {
      row.isEditing.value = true;
      // Must run within the event, because the browser clears currentTarget afterwards.
      fieldAt(event.currentTarget).open(row.text);
    } else {
      this.toggleObjective(row);
    }
  }

  /** Ignores an empty text, since the user is about to type another one. */
  onEditObjectiveInput(event: Event, { data: row }: RowContext<ObjectiveRow>): void {
    const { text } = fieldAt(event.currentTarget);
    // row.text is the text reported last, so events that leave it unchanged emit nothing.
    if (text !== '' && text !== row.text) this.editObjective(row, text);
  }

  endEdit(event: Event, { data: row }: RowContext<ObjectiveRow>): void {
    if (!row.isEditing.peek() || !(isEnter(event) || hasLeftField(event))) return;
    event.preventDefault();
    const field = fieldAt(event.currentTarget);
    // Must come before moving the focus. That makes the field report that it was left, and the
    // check above then stops a second deletion.
    row.isEditing.value = false;
    // An emptied row is about to go, so the focus moves to the button for adding instead. After
    // leaving by other means, the focus stays where the user put it.
    if (isEnter(event)) (field.text === '' ? this.#newObjectiveField : field).focusButton();
    if (field.text === '') this.deleteObjective(row);
  }

  onClickDelete(_event: Event, { data: row }: RowContext<ObjectiveRow>): void {
    // Closes the field first, so that the focus move below doesn't end the edit and delete the row
    // again.
    row.isEditing.value = false;
    this.#newObjectiveField.focusButton();
    this.deleteObjective(row);
  }

  showCustomObjectiveInput(): void {
    this.isAdding.value = true;
    this.#newObjectiveField.open('');
  }

  onAddObjectiveInput(event: Event): void {
    if (!this.isAdding.peek() || !(isEnter(event) || hasLeftField(event))) return;
    event.preventDefault();
    // Read before closing, which clears the field.
    const { text } = this.#newObjectiveField;
    if (isEnter(event)) this.hideCustomObjectiveInput();
    else this.#closeNewObjectiveField();
    // Text of spaces is added as it is; only an empty one is dropped.
    if (text !== '') this.addObjective(text);
  }

  hideCustomObjectiveInput(): void {
    this.#closeNewObjectiveField();
    this.#newObjectiveField.focusButton();
  }

  addObjective(newObjectiveText: string, code?: unknown): void {
    // Selects the code at once, without waiting for the host. A further tap then asks for its
    // deletion.
    for (const row of this.rows.peek()) if (row instanceof CodeRow && row.code === code) row.isSelected.value = true;
    // For the user's own words the code is left out entirely, not set to undefined.
    const detail = { newObjectiveText, ...(code !== undefined && { newObjectiveCode: code }) };
    emitEvent<ObjectiveAddDetail>(this.context.element, 'objectiveAdd', detail);
  }

  deleteObjective(row: Row): void {
    emitEvent<ObjectiveDeleteDetail>(this.context.element, 'objectiveDelete', {
      itemKey: row.key,
      action: { label: ACTION_DELETE, name: 'delete', value: ACTION_DELETE },
      related: this.context.properties.stripTitle,
    });
  }

  editObjective(row: ObjectiveRow, newText: string): void {
    // Stores the text before the event, so that new items passed by a host while handling it
    // replace the typed text.
    row.rename(newText);
    emitEvent<ObjectiveEditDetail>(this.context.element, 'objectiveEdit', { itemKey: row.objective.itemKey, newText });
  }

  /** Completes the objective before emitting the event, so that the host can revert it immediately. */
  toggleObjective(row: ObjectiveRow): void {
    row.markCompleted();
    emitEvent<ToggleObjectiveDetail>(this.context.element, 'toggleObjective', { itemKey: row.objective.itemKey });
  }

  get #newObjectiveField() {
    // Looked up on each use; throws if the view has no such row.
    return fieldAt(this.context.element.querySelector('.objective-add'));
  }

  #closeNewObjectiveField(): void {
    this.isAdding.value = false;
    this.#newObjectiveField.clear();
  }

  #display(): void {
    if (this.isEdit) this.displayEditViewItems();
    else this.displaySummaryViewItems();
  }
}
