import { actions, log, type model, services, state, util } from 'vkcore';
import { say } from '../../i18n/layouts.ts';
import { getCurrentRow } from '../../navigation/actionHandler.ts';
import { getRouteDefForDetailRow, getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import { getRowStack } from '../../navigation/rowStack.ts';
import { forgetContact } from '../../recordActions/interruptedContact.ts';
import type { RecordForm } from '../../records/form/recordForm.ts';
import { commitForm } from '../../records/form/saveForm.ts';
import { readRecord, readRecordSoon } from '../../records/readRecord.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { Subject } from '../edit/subject.ts';
import EditViewModel from '../edit/viewModel.ts';
import { findStartValues, lacksNames } from './startValues.ts';

const objectName = 'interactions';

/** Hidden once the server has the interaction, since users can't change which records it was logged for. */
const fixedFields = ['AccountPartyUniqueName', 'LeadName', 'OpportunityName', 'ContactPartyUniqueName'];

/** Returns the fields that only wrap-ups have. The form stores them in the interaction. */
function findOwnFields(wrapUp: model.Row, interaction: model.Row): readonly string[] {
  const { attributes, primaryKey } = wrapUp.getDefinition().typeDefinition;
  const shared = interaction.getDefinition().typeDefinition.attributes;
  return [...attributes.keys()].filter((name) => name !== primaryKey && !shared.has(name));
}

/** Returns the child collections that only wrap-ups have, such as files. The form shows them too. */
function findOwnChildren(wrapUp: model.Row, interaction: model.Row): readonly string[] {
  const shared = interaction.getDefinition().typeDefinition.children;
  return [...wrapUp.getDefinition().typeDefinition.children.keys()].filter((name) => !shared.has(name));
}

const pickValues = ({ currentValues }: model.Row, names: readonly string[]) =>
  Object.fromEntries(names.map((name) => [name, currentValues[name]]));

/**
 * Logs a call or another contact together with its outcome, or edits a logged one. The server stores the outcome
 * separately, as a wrap-up.
 */
export default class InteractionEditViewModel extends EditViewModel {
  /** Values of the wrap-up while it's being saved. During that time, the interaction doesn't contain them. */
  #savedValues: Readonly<Record<string, unknown>> | undefined;

  protected override get entityName(): string {
    return objectName;
  }

  protected override get hiddenFields(): readonly string[] {
    return this.#isNew || util.Utility.isLocalPrimaryKey(this.routerState.contextParams?.interactionId)
      ? []
      : fixedFields;
  }

  /** "New call" would sound as if the app made it. */
  protected override getTitle(verb: 'new' | 'edit', label: string): string {
    return verb === 'new' ? say('actions.logCall') : super.getTitle(verb, label);
  }

  get #isNew(): boolean {
    return this.routerState.type === Constants.ROUTER_STATE_CREATE;
  }

  protected override async findSubject(visit: ScreenVisit): Promise<Subject | undefined> {
    const row = await (this.#isNew ? this.#create(visit) : this.#read(visit));
    if (!row) return undefined;
    const wrapUp =
      (this.#isNew ? undefined : await this.#readWrapUp(visit)) ??
      (await this.#createRow(`${visit.stateId}-wrapup-create`, 'wrapUps'));
    Object.assign(row.currentValues, pickValues(wrapUp, findOwnFields(wrapUp, row)));
    this.routerState.wrapUp = wrapUp;
    return { row, childIndex: -1 };
  }

  protected override findHolder(childName: string, row: model.Row): model.Row {
    const { wrapUp } = this.routerState;
    return wrapUp && findOwnChildren(wrapUp, row).includes(childName) ? wrapUp : row;
  }

  protected override prepareForm(form: RecordForm): void {
    const { wrapUp } = this.routerState;
    if (!wrapUp) return;
    Object.assign(form.row.currentValues, pickValues(wrapUp, findOwnChildren(wrapUp, form.row)));
    form.refresh();
  }

  /** If the app ends before the device has stored the wrap-up, the next start must still offer its notes. */
  protected override getTypedRow(form: RecordForm): model.Row {
    if (!this.#savedValues) return form.row;
    const row = form.row.copy();
    Object.assign(row.currentValues, this.#savedValues);
    return row;
  }

  /**
   * Saves the interaction and its wrap-up, which refers to it. The device stores both before the interaction is sent,
   * so that no notes are lost if the app ends.
   */
  protected override async saveRecord(form: RecordForm, visit: ScreenVisit): Promise<model.Row | undefined> {
    const { wrapUp } = this.routerState;
    if (!wrapUp) throw new Error('The interaction has no wrap-up');
    const { row } = form;
    const names = findOwnFields(wrapUp, row);
    const fields = pickValues(row, names);
    const items = pickValues(row, findOwnChildren(wrapUp, row));
    this.#savedValues = { ...fields, ...items };
    for (const name of Object.keys(this.#savedValues)) delete row.currentValues[name];
    let saving: Promise<model.Row | undefined> | undefined;
    /** Resolves when the device has stored the wrap-up. If it can't, resolves after the save. */
    const saveWrapUp = (InteractionId: unknown): Promise<void> => {
      const wrapUpToSave = wrapUp.copy();
      Object.assign(wrapUpToSave.currentValues, fields, { InteractionId });
      const wrapUpForm = {
        row: wrapUpToSave,
        get reopen() {
          return form.reopen;
        },
      };
      return new Promise((resolve) => {
        const onStored = (key: string | undefined) => key && resolve();
        saving = commitForm(`${visit.stateId}-wrapup`, wrapUpForm, { objectName: 'wrapUps' }, { onStored });
        void saving.finally(resolve);
      });
    };
    try {
      const request = { ...this.routerState, objectName };
      const saved = await commitForm(visit.stateId, form, request, {
        onStored: (key) => {
          this.handleStored(key);
          return key && saveWrapUp(key);
        },
        onSaved: (row) => saving ?? saveWrapUp(row.getPrimaryKeyValue()),
      });
      if (!saved) {
        await this.#deleteRefusedWrapUp(await saving);
        return undefined;
      }
      // Otherwise, the app would offer to log the same call when it starts again.
      forgetContact();
      return (await saving) && saved;
    } finally {
      Object.assign(row.currentValues, this.#savedValues);
      this.#savedValues = undefined;
    }
  }

  /** Deletes the wrap-up of a refused interaction, unless it existed before. */
  async #deleteRefusedWrapUp(wrapUp: model.Row | undefined): Promise<void> {
    if (!wrapUp || !this.#isNew) return;
    const key = `${this.currentStateId}-wrapup-delete`;
    await state.store.dispatch(actions.deleteRow(key, { objectName: 'wrapUps' }, wrapUp));
  }

  #createRow(key: string, type: string): Promise<model.Row> {
    const request = { objectName: type, navigationRowStack: getRowStack(), context: this.routerState.contextParams };
    return state.store.dispatch(actions.fetchNewRow(key, request));
  }

  async #create(visit: ScreenVisit): Promise<model.Row> {
    const row = await this.#createRow(`${visit.stateId}-create`, objectName);
    const source = getCurrentRow();
    const record = source && (await this.#readNames(visit, source));
    const { params } = this.routerState.contextParams ?? {};
    Object.assign(row.currentValues, findStartValues(source?._getResourceName(), record?.currentValues ?? {}, params));
    return row;
  }

  /** Returns the record with the names of the records that it refers to, if they can be found. */
  async #readNames(visit: ScreenVisit, record: model.Row): Promise<model.Row> {
    const resource = record._getResourceName();
    if (!lacksNames(resource, record.currentValues)) return record;
    const request = getRouteDefForDetailRow(resource, record.currentValues, 'detail');
    return (await readRecordSoon(visit, request, 'complete', `${visit.stateId}-source`)) ?? record;
  }

  async #read(visit: ScreenVisit): Promise<model.Row | undefined> {
    const id = this.routerState.contextParams?.interactionId;
    const found = await readRecord(visit, getRouteDefForPrimaryKey(objectName, id, 'detail'), `${objectName}-${id}`);
    return found?.copy();
  }

  /** Returns undefined only if the server has confirmed that there is no wrap-up yet. */
  async #readWrapUp(visit: ScreenVisit): Promise<model.Row | undefined> {
    const InteractionId = this.routerState.contextParams?.interactionId;
    const key = `wrapUps-${InteractionId}`;
    const page = await this.#askForWrapUp(key);
    // Using another interaction's wrap-up would overwrite its notes.
    const belongsToInteraction = (row: model.Row) => util.isSameKey(row.get('InteractionId'), InteractionId);
    const listedWrapUp = (page ?? (await this.#findStoredWrapUps())).rows.find(belongsToInteraction);
    if (!listedWrapUp && !page) throw new Error("The wrap-up can't be found without the server");
    if (!listedWrapUp) return undefined;
    const completeWrapUp = await readRecord(
      visit,
      getRouteDefForDetailRow('wrapUps', listedWrapUp.currentValues, 'detail'),
      key,
    );
    if (!completeWrapUp) throw new Error("The wrap-up can't be loaded");
    return completeWrapUp.copy();
  }

  get #wrapUpQuery() {
    return { name: [objectName], params: { InteractionId: this.routerState.contextParams?.interactionId } };
  }

  /** Returns undefined if the server can't be reached, or doesn't answer. */
  async #askForWrapUp(key: string): Promise<model.CollectionOfRows | undefined> {
    const request = { objectName: 'wrapUps', type: 'list', query: this.#wrapUpQuery };
    try {
      return await state.store.dispatch(actions.simpleFetchRemote(key, request));
    } catch (error) {
      log.VKCoreLogger.getLogger().warn('Failed to fetch a wrap-up: ', error);
      return undefined;
    }
  }

  #findStoredWrapUps(): Promise<model.CollectionOfRows> {
    const { name: queryNames, params: queryValues } = this.#wrapUpQuery;
    const source = util.Constants.DATA_FETCH_SOURCE_LOCAL;
    return new services.DataManager().fetchPage({
      resource: 'wrapUps',
      viewType: 'list',
      source,
      queryNames,
      queryValues,
    });
  }
}
