import { observable } from 'kxs/kxobservable';
import { actions, type model, state } from 'vkcore';
import { getRouteDefForPrimaryKey } from '../../navigation/routeDefHelper.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { generateApptRecurPattern } from '../../reminders/recurrence.ts';
import { isEmpty } from '../../templates/record.ts';

/** The series of the appointment on the page. The main appointment of a series contains the recurrence rule. */
export class AppointmentSeries {
  parentApptRow: model.Row | undefined;
  /** The rule in words, in two lines. */
  readonly recurPattern = observable<readonly string[]>([]);

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
  ) {
    visit.follow(
      () => this.#storedRow,
      (row) => this.#showPattern(row),
    );
  }

  /** Shows how the appointment repeats. `row` may also be the record of the series itself. */
  async handleRecurAppt(row: model.Row): Promise<void> {
    const seriesKey = row.get('RecurSeriesId');
    if (row.get('RecurRecType') === 'S') {
      this.#showPattern(row);
      return;
    }
    if (isEmpty(seriesKey)) return;
    const request = getRouteDefForPrimaryKey(this.objectName, seriesKey, 'detail');
    await state.store.dispatch(actions.fetchDetail(this.#stateKey, request));
  }

  /** Returns the main appointment, which has to be changed to change the whole series. */
  async find(seriesKey: unknown): Promise<model.Row | undefined> {
    if (this.parentApptRow || isEmpty(seriesKey)) return this.parentApptRow;
    const request = getRouteDefForPrimaryKey(this.objectName, seriesKey, 'detail');
    await state.store.dispatch(actions.fetchDetailRemote(this.#stateKey, request));
    return this.parentApptRow ?? this.#storedRow;
  }

  get #stateKey(): string {
    return `${this.visit.stateId}-parent`;
  }

  get #storedRow(): model.Row | undefined {
    return state.store.getState().detail[this.#stateKey]?.data?.rows[0];
  }

  #showPattern(row: model.Row | undefined): void {
    if (!row) return;
    this.parentApptRow = row;
    this.recurPattern.value = generateApptRecurPattern(row.currentValues);
  }
}
