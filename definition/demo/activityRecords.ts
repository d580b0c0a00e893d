/*
 * Adds the demo's activities to the ledger: appointments, call reports, tasks and a recurring
 * call. Customers must already be in the ledger, because activities copy their keys and names.
 * Days count from today, negative in the past, and the calendar turns them into dates. Meetings
 * and tasks first work out their own attributes, then pass through one function that adds the
 * shared ones and stores the record. Only the history draws random values.
 */
import { activities } from '../objects/activities.ts';
import { colleagues, mailNameOf, nameOf, user } from './colleagues.ts';
import type { DemoContext, KnownCustomer, KnownDeal } from './customerRecords.ts';
import type { DemoRecord } from './ledger.ts';
import type { NonEmpty } from './random.ts';

/**
 * Customer and deal are optional because an internal meeting concerns neither. Their attributes
 * are then left out of the record.
 */
interface Activity {
  readonly subject: string;
  readonly customer?: KnownCustomer | undefined;
  readonly deal?: KnownDeal | undefined;
  readonly type?: string;
}

interface Appointment extends Activity {
  /**
   * Days from today. A negative day also marks the meeting as complete, unless others sets another
   * status.
   */
  readonly day: number;
  /**
   * Local time with two-digit hours, such as 09:30, because the calendar joins it to the date and
   * parses the result.
   */
  readonly from: string;
  readonly to: string;
  /**
   * Default: the customer's town. Without a customer either, the record gets no location.
   */
  readonly place?: string;
  /** The first attendee invites the others. Without attendees, only the owner takes part. */
  readonly attendees?: readonly string[];
  /** Further attributes of invitations and series. */
  readonly others?: DemoRecord;
}

interface Task extends Activity {
  /**
   * Days from today. Tasks due today or earlier get priority 1, later ones priority 2.
   */
  readonly due: number;
  readonly isDone?: boolean;
  /** Texts of the task's objectives, by code. */
  readonly objectives?: Readonly<Record<string, string>>;
}

const meetingSubjects: NonEmpty<string> = [
  'Site visit',
  'Quote review',
  'Service talk',
  'Product demonstration',
  'Annual review',
];
const taskSubjects: NonEmpty<string> = [
  'Send price list',
  'Check delivery date',
  'Prepare quote',
  'Ask for floor plan',
];

/**
 * The values are spread last, so they replace shared attributes of the same name. This is how a
 * meeting with attendees gets another owner and assignee list than the defaults here. Returns the
 * key from the ledger, so that other activities can refer to this one.
 */
function addActivity(
  kind: string,
  activity: Activity,
  values: DemoRecord,
  { ledger, calendar, owner }: DemoContext,
): number {
  const { subject, customer, deal, type } = activity;
  const contact = customer?.mainContact;
  const common: DemoRecord = {
    ActivityFunctionCode: kind,
    Subject: subject,
    OwnerId: owner.id,
    OwnerName: owner.name,
    CreationDate: calendar.moment(-14),
    LastUpdateDate: calendar.moment(-1),
    ActivityAssignee: toAssignees([user.firstName]),
    ...(type && { ActivityTypeCode: type }),
    ...(customer && { AccountId: customer.id, AccountName: customer.customer.name }),
    ...(deal && { OpportunityId: deal.id, OpportunityName: deal.name }),
    ...(contact && {
      PrimaryContactId: contact.id,
      PrimaryContactName: contact.name,
      ActivityContact: [
        {
          ContactId: contact.id,
          ContactName: contact.name,
          ContactAccountName: customer.customer.name,
          ContactPhoneNumber: contact.phone,
          ...(contact.mobile && { ContactMobileNumber: contact.mobile }),
          ContactEmail: contact.email,
          DoNotContactFlag: contact.refusesContact,
          PrimaryContactFlag: true,
        },
      ],
    }),
  };
  return ledger.add(activities, { ...common, ...values }, 'ActivityNumber');
}

/**
 * A name without a colleague is dropped. The primary flag follows the position in the names, so
 * only a match for the first name gets Y. First names must be unique among the colleagues, or one
 * name would add several assignees.
 */
const toAssignees = (names: readonly string[]): readonly DemoRecord[] =>
  names.flatMap((name, index) =>
    colleagues
      .filter(({ firstName }) => firstName === name)
      .map((colleague) => ({
        AssigneeId: colleague.id,
        AssigneeName: nameOf(colleague),
        PrimaryEmail: `${mailNameOf(colleague)}@corvane.example`,
        PrimaryAssigneeFlag: index === 0 ? 'Y' : 'N',
        DismissFlag: false,
      })),
  );

function addMeeting(kind: string, appointment: Appointment, context: DemoContext): number {
  const { day, from, to, place, attendees, others, ...activity } = appointment;
  const { calendar } = context;
  const town = activity.customer?.customer.place.town;
  const Location = place ?? town;
  const assignees = toAssignees(attendees ?? []);
  const [host] = assignees;
  // The others come last so that a series can replace the status. Its record lies five days back,
  // which would give COMPLETE, but its rule sets NOT_STARTED.
  const times = {
    ActivityStartDate: calendar.at(day, from),
    ActivityEndDate: calendar.at(day, to),
    StatusCode: day < 0 ? 'COMPLETE' : 'NOT_STARTED',
    ...(Location && { Location }),
    ...(host && { OwnerId: host.AssigneeId, OwnerName: host.AssigneeName }),
    ...(attendees && { ActivityAssignee: assignees }),
    ...others,
  };
  return addActivity(kind, { type: 'MEETING', ...activity }, times, context);
}

function addTask({ due, isDone = false, objectives = {}, ...activity }: Task, context: DemoContext): void {
  const values = {
    DueDate: context.calendar.day(due),
    StatusCode: isDone ? 'COMPLETE' : 'NOT_STARTED',
    PriorityCode: due <= 0 ? '1' : '2',
    ActivityObjectives: Object.entries(objectives).map(([ObjectiveCode, ObjectiveFreefmtText]) => ({
      ObjectiveCode,
      ObjectiveFreefmtText,
      CompletedFlag: false,
    })),
  };
  addActivity('TASK', { type: 'FOLLOW_UP', ...activity }, values, context);
}

/** Adds the user's appointments and tasks for the days around today. They are the same in every demo. */
export function addOwnWeek(customersByName: ReadonlyMap<string, KnownCustomer>, context: DemoContext): void {
  // A name that isn't in the map gives neither customer nor deal, and the activity is still added.
  const about = (name: string) => {
    const customer = customersByName.get(name);
    return { customer, deal: customer?.deals[0] };
  };
  const appointments: readonly Appointment[] = [
    {
      subject: 'Freezer retrofit, site walk',
      ...about('Ballymore Creamery'),
      day: 0,
      from: '09:30',
      to: '10:15',
      place: 'Plant gate 2, Mallow',
      type: 'SITE_VISIT',
      attendees: ['Niamh', 'Marek'],
    },
    {
      subject: 'Compressor quote review',
      ...about('Kerrigan Cold Storage'),
      day: 0,
      from: '11:45',
      to: '12:30',
      type: 'CALL',
    },
    { subject: 'Service plan for next year', ...about('Atlantic Shellfish Co-op'), day: 0, from: '14:00', to: '15:00' },
    { subject: 'Reference visit', ...about('Lough Derg Distillers'), day: 1, from: '10:00', to: '12:00' },
    {
      subject: 'Sales meeting',
      day: 3,
      from: '08:00',
      to: '09:00',
      place: 'Hibernian Hotel, Mallow',
      attendees: ['Orla', 'Niamh', 'Cian'],
      others: { ResponseCode: 'NO_ACTION' },
    },
    { subject: 'Boning hall measurements', ...about('Shannon Valley Meats'), day: 6, from: '13:00', to: '16:00' },
  ];
  for (const appointment of appointments) addMeeting('APPOINTMENT', appointment, context);
  addMeeting(
    'CALLREPORT',
    { subject: 'Site visit at Mallow', ...about('Ballymore Creamery'), day: -5, from: '09:00', to: '10:30' },
    context,
  );
  const tasks: readonly Task[] = [
    { subject: 'Return Gerard’s call', ...about('Shannon Valley Meats'), due: -2 },
    {
      subject: 'Send Mallow site drawings',
      ...about('Ballymore Creamery'),
      due: 0,
      objectives: { MEASURE: 'Measure the site', DATE: 'Agree on a date' },
    },
    { subject: 'Extend the compressor quote', ...about('Kerrigan Cold Storage'), due: 0 },
    { subject: 'Order sample panels', due: 0 },
    { subject: 'Send revised quote', ...about('Ballymore Creamery'), due: 1 },
    { subject: 'Confirm the reference visit', ...about('Lough Derg Distillers'), due: 1 },
    { subject: 'Ask about pier access', ...about('Atlantic Shellfish Co-op'), due: 2 },
    { subject: 'Prepare the sales meeting', due: 2 },
    { subject: 'Collect load data', ...about('Lough Derg Distillers'), due: 4 },
    { subject: 'Check credit limit', ...about('Shannon Valley Meats'), due: 5 },
    { subject: 'Thank Seamus for the tour', ...about('Dunmore Bakery Group'), due: 6 },
  ];
  for (const task of tasks) addTask(task, context);
}

/** Adds a weekly call that started last week: a record for the series, and one for each occurrence. */
export function addSeries(context: DemoContext): void {
  const call = { subject: 'Team call', from: '16:30', to: '17:00', type: 'CALL', attendees: ['Niamh', 'Cian', 'Orla'] };
  // Seven days apart, like the frequency in the rule. The last day, 23, is also the end date, so
  // these numbers must change together.
  const days = [-5, 2, 9, 16, 23];
  const rule = {
    RecurRecType: 'S',
    RecurTypeCode: 'DAILY',
    RecurEveryOptionFlag: 'Y',
    RecurFrequency: 7,
    RecurEndDate: context.calendar.day(23),
    RecurTimeZone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
    StatusCode: 'NOT_STARTED',
  };
  // The series has to be added first, because its occurrences store its key. The first occurrence
  // is a separate record on the same day and, without a status in others, becomes COMPLETE.
  const series = addMeeting('APPOINTMENT', { ...call, day: -5, others: rule }, context);
  const others = { RecurRecType: 'I', RecurSeriesId: series };
  for (const day of days) addMeeting('APPOINTMENT', { ...call, day, others }, context);
}

/** Adds meetings and tasks outside the sample week, so that lists are long enough to scroll. */
export function addHistory(customer: KnownCustomer, context: DemoContext): void {
  const { random } = context;
  const [deal] = customer.deals;
  if (random.chance(0.6)) {
    const hour = random.integer(9, 15);
    // Both ranges avoid the sample week, which runs from five days ago to six days ahead.
    const day = random.chance(0.5) ? random.integer(8, 60) : -random.integer(15, 120);
    const meeting = {
      subject: random.pick(meetingSubjects),
      customer,
      deal,
      day,
      from: clock(hour),
      to: clock(hour + 1),
    };
    // A past meeting gets a call report before its appointment, because the appointment stores the
    // report's key and subject. For a day ahead the result is false, and the appointment has no
    // such attributes.
    const CallReportId = day < 0 && addMeeting('CALLREPORT', meeting, context);
    const others = CallReportId ? { CallReportId, CallReportName: meeting.subject } : {};
    addMeeting('APPOINTMENT', { ...meeting, others }, context);
  }
  if (random.chance(0.5)) {
    const isDone = random.chance(0.5);
    // Finished tasks lie in the past and open ones at least eight days ahead, so this never adds
    // an overdue task.
    const due = isDone ? -random.integer(1, 90) : random.integer(8, 60);
    addTask({ subject: random.pick(taskSubjects), customer, deal, due, isDone }, context);
  }
}

/**
 * Pads the hour to match the ISO format that the calendar parses: 9 gives 09:00.
 */
const clock = (hour: number) => `${String(hour).padStart(2, '0')}:00`;
