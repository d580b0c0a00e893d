import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { observable, unwrap, watch } from 'kxs/kxobservable';
import { state } from 'vkcore';
import { openActionSheet } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/recordSummary.ts';
import { findTranslation } from '../../../i18n/translate.ts';
import type { FilledField, LayoutField } from '../../../layout/layoutField.ts';
import { isSecondTap } from '../../../shell/doubleTaps.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import type { Counter, PendingCounter } from '../../../templates/fill/counters.ts';
import type { ActivityStatus } from '../../../templates/fill/fillCounters.ts';
import { DETAIL_APPT_RESPOND_CANCEL, DETAIL_OPEN_APPT_RESPOND_MENU } from '../../../vocabulary/userActions.ts';
import { emitEvent } from '../shared/elementEvents.ts';

type Row = ActivityStatus | Counter | PendingCounter;

export interface AggregationProperties {
  /** The element ignores a list without visible rows, and keeps showing the previous rows. */
  items?: readonly Row[] | undefined;
  /** Recurrence of an appointment, in two lines. */
  recurPattern?: readonly string[] | undefined;
  itemKey?: FilledField | undefined;
}

/** Response to an invitation. `id` and `value` are its code, `name` and `label` its text. */
export interface RespondChoice {
  readonly id: unknown;
  readonly value: unknown;
  readonly name: string;
  readonly label: string;
  readonly icon?: string | undefined;
}

export interface RespondDetail {
  readonly action: RespondChoice;
  readonly itemKey: FilledField | undefined;
}

/** Code of an invitation without a response. Users can't choose it. */
const noResponse = 'NO_ACTION';

/** Icons of the responses, as in the menu of an invitation. Companies can add others. */
const responseIcons: Readonly<Record<string, string | undefined>> = {
  ACCEPT: 'check_circle_s',
  TENTATIVELY_ACCEPT: 'question_circle_s',
  REJECT: 'close_circle',
};

function canRespond(code: LayoutField | undefined, showTimeAs: LayoutField | undefined): boolean {
  if (!code || !showTimeAs || !unwrap(code.rawValue)) return false;
  return code.rendered !== false || showTimeAs.rendered !== false;
}

/** Must be called when the sheet opens, since the codes may arrive after the page is shown. */
function readRespondChoices(): readonly RespondChoice[] {
  const codes = state.store.getState().lov.appointments?.ResponseCode?.data ?? [];
  return codes.flatMap(({ LookupCode: code, Meaning }) => {
    const label = String(Meaning);
    return code === noResponse
      ? []
      : [{ id: code, name: label, label, value: code, icon: responseIcons[String(code)] }];
  });
}

export class aggregationViewModel implements ViewModel<AggregationProperties> {
  readonly rows = observable<readonly Row[]>([]);
  #stopFiltering: (() => void) | undefined;

  readonly translate = say;

  constructor(private readonly context: ViewModelContext<AggregationProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  get counters(): readonly (Counter | PendingCounter)[] {
    return this.rows.value.flatMap((row) => ('isAwaited' in row || ('label' in row && row.label) ? [row] : []));
  }

  /** Returns both lines, or none. */
  get recurrence(): readonly string[] {
    const [first, second] = this.context.properties.recurPattern ?? [];
    return first && second ? [first, second] : [];
  }

  readonly taskTextOf = (status: unknown): string =>
    say(status === 'COMPLETE' ? 'tasks.COMPLETED' : 'tasks.MARK_AS_COMPLETE');

  /** Returns the field's own text for codes that a company has added, since they have no translation. */
  readonly responseOf = (code: LayoutField | undefined): unknown =>
    findTranslation(`appointment.${unwrap(code?.rawValue)}`) ?? unwrap(code?.value);

  readonly isUnanswered = (code: LayoutField | undefined): boolean => unwrap(code?.rawValue) === noResponse;

  connected({ properties }: ViewModelContext<AggregationProperties>): void {
    this.#stopFiltering = watch(() => {
      const rows = (properties.items ?? []).filter((row) => {
        if ('responseCode' in row) return canRespond(row.responseCode.value, row.showTimeAs.value);
        return row.name !== 'recurPattern' || Boolean(properties.recurPattern?.length);
      });
      if (rows.length > 0) this.rows.value = rows;
    });
  }

  disconnected(): void {
    this.#stopFiltering?.();
  }

  toggleTask(event: Event): void {
    event.stopPropagation();
    if (!isSecondTap()) emitEvent(this.context.element, 'toggleTask', { itemKey: this.context.properties.itemKey });
  }

  respond(event: Event): void {
    event.stopPropagation();
    logGesture(DETAIL_OPEN_APPT_RESPOND_MENU);
    openActionSheet({
      items: readRespondChoices(),
      callback: (action, tap) => {
        if (!action) return logGesture(DETAIL_APPT_RESPOND_CANCEL);
        tap?.stopPropagation();
        const { element, properties } = this.context;
        emitEvent<RespondDetail>(element, 'respondAppointment', { action, itemKey: properties.itemKey });
      },
    });
  }
}
