/*
 * Prepares a list for each related section of a form's layout and handles the user's gestures on
 * the cards. Following a form starts the preparation, which adds a strip and then loads its
 * records. The gesture handlers find the chosen record in these lists and pass it on to navigation
 * or to an action, with the form's record as its owner. Until a form is followed, the handlers do
 * nothing. Everything that following starts ends with the screen.
 */
import { observable } from 'kxs/kxobservable';
import { util } from 'vkcore';
import type {
  StripContextualActionDetail,
  StripItemSelectionDetail,
  StripToggleDetail,
} from '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import { isDrilldownDisabled } from '../../layout/expressions.ts';
import type { FieldSetTemplate, RelatedSection } from '../../layout/layoutTemplate.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import {
  type ChosenAction,
  getPrimaryFieldMapping,
  handleAction,
  toggleTask,
} from '../../recordActions/handleAction.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { relationOf, type StripSubject } from '../../records/relation.ts';
import { onCardCreateInEdit } from '../../records/relationUtils.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import type { ItemKey } from '../../shell/navigationParameters.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { findRowUsingKey } from '../../templates/findItems.ts';
import { EDIT_RELATED_LIST_SHOW_MORE, NAVIGATION_ACTION_RELATED_LIST } from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { makeRelatedStrip, type StripPart } from '../summary/pageParts.ts';
import { prepareRelatedRecords, type RelatedRecords } from '../summary/relatedRecords.ts';

/**
 * Shows records of other types that belong to the record in a form, if its layout includes them. They are saved
 * separately, so a new record has none yet.
 */
export class RelatedLists {
  /**
   * Replaced by a new map for each added strip, never changed in place, so that the observable
   * gets a new value.
   */
  readonly #strips = observable<ReadonlyMap<FieldSetTemplate, StripPart>>(new Map());
  /**
   * A section with the value undefined is still being prepared, or has no records to show. Its key
   * alone keeps it from being prepared again.
   */
  readonly #lists = new Map<FieldSetTemplate, RelatedRecords | undefined>();
  #form: RecordForm | undefined;
  /**
   * Has its own `stateId`. With that of the form, the form would mistake the result of a write to a related record for
   * the result of its own save.
   */
  #visit: ScreenVisit | undefined;
  /**
   * The screen's own id, for gestures that concern the form's record as a whole. Those on a single
   * card use the id of `#visit`.
   */
  #stateId = '';

  follow(form: RecordForm, screen: ScreenVisit): void {
    if (screen.isOver || form.row.isNewRow()) return;
    const visit = new ScreenVisit(`${screen.stateId}-related`);
    this.#form = form;
    this.#visit = visit;
    this.#stateId = screen.stateId;
    // Changed values of the record may result in another layout.
    const prepare = (sections: readonly FieldSetTemplate[]) => {
      // Sections that were prepared for an earlier layout are passed again here, and `#prepare`
      // skips them.
      for (const section of sections) if (section.kind === 'related') void this.#prepare(section, form, visit);
    };
    // The subscription and the network listener start right away. What they return is handed to
    // the screen, so that neither outlives it.
    screen.onEnd(
      () => visit.end(),
      form.sections.subscribe(prepare),
      followNetwork(() => util.Utility.isOnline() && this.reloadIncomplete()),
    );
    // Covers the sections that the form already has, without waiting for a change.
    prepare(form.sections.peek());
  }

  /** Empty until the cards can be shown. */
  find(section: RelatedSection): readonly StripPart[] {
    const part = this.#strips.value.get(section);
    return part ? [part] : [];
  }

  /** Reloads the lists whose contents are still unknown. */
  readonly reloadIncomplete = (): void => {
    for (const records of this.#lists.values()) {
      // Skips sections that are still being prepared, because `#prepare` loads them itself
      // afterwards.
      if (this.#form && records?.loadState.shouldReload) void records.load(this.#form.row);
    }
  };

  readonly create = ({ detail }: CustomEvent<StripSubject>): void => {
    if (this.#form) onCardCreateInEdit(this.#getOwner(this.#form), relationOf(detail));
  };

  readonly openList = ({ detail }: CustomEvent<StripSubject | null>): void => {
    if (!this.#form || !detail) return;
    const { objectName, row } = this.#getOwner(this.#form);
    handleNavigation(NAVIGATION_ACTION_RELATED_LIST, objectName, row, EDIT_RELATED_LIST_SHOW_MORE, {
      relatedObject: relationOf(detail),
    });
  };

  readonly open = ({ detail: { related, itemKey } }: CustomEvent<StripItemSelectionDetail<StripSubject>>): void => {
    const found = this.#findRecord(related, itemKey);
    // The condition is evaluated with the form's record, not with the record on the card. A card
    // that can't be opened isn't logged either.
    if (!found || isDrilldownDisabled(related.props.disableDrilldown, found.row)) return;
    logGesture(Constants.EDIT_VIEW_RELATED_SUMMARY, found.objectName, { relatedObjectName: related.name });
    handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, related.name, found.record);
  };

  readonly runAction = ({
    detail: { related, itemKey, action },
  }: CustomEvent<StripContextualActionDetail<StripSubject> & { readonly action: ChosenAction }>): void => {
    const found = this.#findRecord(related, itemKey);
    if (!found) return;
    // `objectName` and `row` describe the form's record, and `record` is the one on the card. The
    // action gets the latter as `rowObject`, inside the relation.
    const { objectName, row, stateId, relation, record: rowObject } = found;
    logGesture(Constants.EDIT_CONTEXT_ITEM_ACTION, related.name, { ACTION: action.name });
    const relatedObject = { ...relation, rowObject };
    handleAction(action, objectName, row, undefined, { stateId, relatedObject, labelSingular: related.label });
  };

  readonly toggleTask = ({
    detail: { relatedObject: related, itemKey },
  }: CustomEvent<StripToggleDetail<StripSubject>>): void => {
    const found = this.#findRecord(related, itemKey);
    if (!found) return;
    const { objectName, row, stateId, relation, record } = found;
    const mapping = getPrimaryFieldMapping(relation.props?.fieldMapping);
    // Calls the imported function, not this field of the same name, which is reachable only
    // through `this`.
    void toggleTask(record, { objectName }, stateId, 'detail', relation, mapping, row.currentValues);
  };

  async #prepare(section: RelatedSection, form: RecordForm, visit: ScreenVisit): Promise<void> {
    // Uses `has`, because `get` can't tell a section that is being prepared from an unknown one.
    if (this.#lists.has(section)) return;
    // Has to happen before the wait. Otherwise, a layout change in the meantime would prepare the
    // same section a second time.
    this.#lists.set(section, undefined);
    const records = await prepareRelatedRecords(visit, form.options.request.objectName, section);
    if (!records) return;
    this.#lists.set(section, records);
    // Reads the map after the wait, so that strips added meanwhile are kept. If section B is ready
    // before section A, the map that A creates contains both.
    this.#strips.value = new Map([...this.#strips.peek(), [section, makeRelatedStrip(records)]]);
    void records.load(form.row);
  }

  #getOwner({ options, row }: RecordForm) {
    return { stateId: this.#stateId, objectName: options.request.objectName, row };
  }

  /**
   * Finds the list by the identity of its `related` object, so an equal copy wouldn't match.
   * Returns undefined if the key has no name or no loaded row has it.
   */
  #findRecord(related: StripSubject, itemKey: Partial<ItemKey> | undefined) {
    const [form, visit] = [this.#form, this.#visit];
    const records = [...this.#lists.values()].find((each) => each?.section.related === related);
    const record = itemKey?.name && findRowUsingKey(records?.rows ?? [], { ...itemKey, name: itemKey.name });
    if (!form || !visit || !record) return undefined;
    // The order matters: the visit's `stateId` has to replace the one from `#getOwner`.
    return { ...this.#getOwner(form), stateId: visit.stateId, relation: relationOf(related), record };
  }
}
