/**
 * Builds a constant map from what users say to conditions on records. Small helpers return
 * fragments keyed by entity, such as `VK_City` or `DATE`, which are spread into the `entities` of
 * a record type. Spreading replaces a whole entry if its key occurs twice, so two fragments for
 * one entity don't merge. Conditions like `openTask` are shared between entries, and placeholders
 * like "[$sysdate]" remain plain text here. This interface types the free-text conditions of
 * `searchIn`; other conditions are plain literals, some with further keys such as `unlessPast`.
 */
interface Template {
  readonly attribute: string;
  /**
   * End of a period that starts at `attribute`. Appointments pair ActivityStartDate with
   * ActivityEndDate this way.
   */
  readonly endAttribute?: string;
  /**
   * Attribute to compare on the account instead of the record. `attribute` then holds the
   * reference to that account, such as AccountId.
   */
  readonly ofAccount?: string;
  /**
   * Marks a condition as an alternative to the one before it, as for the town of an appointment:
   * its location or its account's city.
   */
  readonly isAlternative?: boolean;
  /**
   * Left out where the entry prescribes no comparison, as for NUMBER. Words like "above" have
   * their operators in `operatorMapping`.
   */
  readonly operator?: string;
  /**
   * Fixed value to compare with. Entries for names, places or dates that the user says have none.
   */
  readonly defaultValue?: string | number | boolean;
}

/**
 * Maps the words that users say for fields to the attributes of a type. If the first one is empty, the answer is in the
 * next one.
 */
const fields = (attributes: Readonly<Record<string, string | readonly [string, ...string[]]>>) => ({
  VK_StandardFields: {
    values: Object.fromEntries(
      Object.entries(attributes).map(([word, names]) => {
        // Wraps a single name in an array, since destructuring the string itself would split it
        // into letters: "City" would give the key "C". For contacts, PhoneNumber gives the key
        // "WorkPhoneNumber" and the other keys ["MobileNumber"]. The tuple type demands at least
        // one name, so `key` is defined.
        const [key, ...otherKeys] = typeof names === 'string' ? [names] : names;
        // `otherKeys` is an empty array for a single name, so its readers find an array in both
        // cases.
        return [word, { key, otherKeys }];
      }),
    ),
  },
});

/** Selects the attributes in which the assistant searches for free text, people and dates. */
const searchIn = (texts: readonly string[], person?: string, date?: string, endAttribute?: string) => ({
  default: { params: texts.map((attribute): Template => ({ attribute, operator: 'contains' })) },
  ...(person && { PERSON: { params: [{ attribute: person, operator: 'contains' }] } }),
  ...(date && {
    DATE: { params: [{ attribute: date, ...(endAttribute && { endAttribute }) }] },
    DURATION: { params: [{ attribute: date, ...(endAttribute && { endAttribute }) }] },
  }),
});

/**
 * With no texts, `searchIn` still returns a `default` entry, but its `params` are empty. Without a
 * person or date it adds no further entities.
 */
const notes = { entities: { ...fields({ Text: 'NoteTxt', Type: 'NoteTypeCode' }), ...searchIn([]) } };
/**
 * Users can name the file name as a field, but free text is looked up in the title alone.
 */
const attachments = { entities: { ...fields({ Title: 'Title', Name: 'FileName' }), ...searchIn(['Title']) } };
/**
 * One object shared by the record types below except interactions, which have no children.
 * Changing it for one type would change it for the others too.
 */
const children = { Note: notes, Attachment: attachments };

/**
 * Three words lead to the subject, because activities have no separate name or title. Tasks,
 * appointments and call reports build on this map; interactions need their own, as their
 * attributes are named differently.
 */
const activityFields = {
  Subject: 'Subject',
  Name: 'Subject',
  Title: 'Subject',
  Type: 'ActivityTypeCode',
  Status: 'StatusCode',
  Description: 'ActivityDescription',
  Account: 'AccountName',
  Contact: 'PrimaryContactName',
  Owner: 'OwnerName',
};

/**
 * Shared by appointments and call reports. Guests and FormerGuests read the same attribute, so
 * this map doesn't tell them apart.
 */
const timedActivityFields = {
  ...activityFields,
  StartDate: 'ActivityStartDate',
  EndDate: 'ActivityEndDate',
  Location: 'Location',
  Guests: 'ActivityContact.ContactId',
  FormerGuests: 'ActivityContact.ContactId',
  Colleagues: 'ActivityAssignee.AssigneeId',
};
/**
 * Lets every other status pass, including completed ones. Implied conditions of appointments use a
 * copy with `isForRelated`, which leaves this object unchanged for `upcoming` and `past`.
 */
const notCanceled = { attribute: 'StatusCode', operator: 'notequals', defaultValue: 'CANCELED' };
/**
 * Compares the end, not the start, with the current time, so that an appointment in progress still
 * counts. At 10:30, a meeting from 10:00 to 11:00 matches and sorts before one at 14:00. Both
 * "next" and "current" use these conditions and differ just in their `key`.
 */
const upcoming = {
  params: [{ attribute: 'ActivityEndDate', operator: 'gt', defaultValue: '[$sysdatetime]' }, notCanceled],
  sort: [{ attribute: 'ActivityStartDate', direction: 'ascending' }],
};
/**
 * Mirrors `upcoming`: the end has passed, and the latest start comes first. If two records start
 * at 9:15, the one created later wins. Call reports keep this order but replace `params`, which
 * works because they set it after the spread.
 */
const past = {
  params: [{ attribute: 'ActivityEndDate', operator: 'lt', defaultValue: '[$sysdatetime]' }, notCanceled],
  // The form suggests the same times for all reports of a quarter of an hour.
  sort: [
    { attribute: 'ActivityStartDate', direction: 'descending' },
    { attribute: 'CreationDate', direction: 'descending' },
  ],
};

/** Conditions for "my" records. The server only returns the user's own activities. */
const mine = { VK_Mine: { params: [{ attribute: '_userRelevantItems', operator: 'equals', defaultValue: true }] } };
/**
 * Empty `params` keep the entity known without adding a condition. Tasks, appointments, call
 * reports and interactions use this instead of `mine`.
 */
const alwaysMine = { VK_Mine: { params: [] } };

/** Conditions for records whose status the user names. */
const status = (entity: string, operator: string, defaultValue: string) => ({
  [entity]: { params: [{ attribute: 'StatusCode', operator, defaultValue }] },
});
/** The same for deals that are closed, and no longer in any stage. */
const closed = (entity: string, value: string) => ({
  [entity]: {
    params: [{ attribute: 'StatusCode', operator: 'equals', defaultValue: value }],
    commonAttributes: ['SalesStage'],
  },
});
/**
 * The operator "in" takes its values as one text, separated by commas. A new status that counts as
 * open has to be added here, and then applies to the implied condition, "open", "overdue" and
 * "next" alike.
 */
const openTask = { attribute: 'StatusCode', operator: 'in', defaultValue: 'NOT_STARTED,IN_PROGRESS,ON_HOLD' };

/**
 * For accounts and contacts, which have a City of their own.
 */
const town = { VK_City: { params: [{ attribute: 'City' }] } };
/**
 * With "contains", "Cork" also finds "County Cork". Accounts use this; contacts combine their own
 * town with the county of their account.
 */
const county = { VK_County: { params: [{ attribute: 'County', operator: 'contains' }] } };
/** Records without an address are where their account is. `attribute` refers to the account. */
const countyOfAccount = (attribute: string) => ({
  VK_County: { params: [{ attribute, operator: 'contains', ofAccount: 'County' }] },
});
/**
 * For deals, leads and tasks. With "TargetPartyId", the town becomes a condition on the City of
 * the account that TargetPartyId refers to, and the county follows the same path but also matches
 * parts of the name.
 */
const placeOfAccount = (attribute: string) => ({
  VK_City: { params: [{ attribute, ofAccount: 'City' }] },
  ...countyOfAccount(attribute),
});

/** A "site visit" can also be a meeting with this subject. */
const typeOrSubject = {
  VK_ListValue: { values: { Type: { params: [{ attribute: 'Subject', operator: 'contains' }] } } },
};

/** Conditions for appointments, and for reports about them. */
const activityWords = {
  // Appointments have a place of their own, which isn't always in the town of their account.
  VK_City: {
    params: [
      { attribute: 'Location', operator: 'containsWords' },
      { attribute: 'AccountId', ofAccount: 'City', isAlternative: true },
    ],
  },
  VK_County: {
    params: [
      { attribute: 'Location', operator: 'contains' },
      { attribute: 'AccountId', operator: 'contains', ofAccount: 'County', isAlternative: true },
    ],
  },
  ...typeOrSubject,
  // Visits take place at a customer.
  VK_Visit: {
    params: [
      { attribute: 'AccountName', operator: 'notnull', defaultValue: true },
      { attribute: 'ActivityTypeCode', operator: 'notequals', defaultValue: 'CALL' },
    ],
  },
};

/**
 * Maps the entities of the assistant service to the records of the demo company. The service defines the names of the
 * entities.
 */
export const botResourceEntityMapping = {
  entityAttributeMapping: {
    accounts: {
      entities: {
        ...fields({
          Name: 'OrganizationName',
          PhoneNumber: 'PhoneNumber',
          EmailAddress: 'EmailAddress',
          City: 'City',
          Location: 'City',
          Industry: 'IndustryCode',
          Type: 'Type',
          Tier: 'AccountScoringTier',
          Owner: 'OwnerName',
          Contact: 'PrimaryContactName',
          LastContact: 'LastContactDate',
          Amount: 'SumOfOpenOpportunitiesRevenue',
          Website: 'URL',
          NextStep: 'NextStep',
          CreditLimit: 'CreditLimit',
          Employees: 'EmployeesTotal',
          OpenDeals: 'NumberOfOpenOpportunities',
        }),
        ...searchIn(['OrganizationName'], 'PrimaryContactName', 'LastContactDate'),
        ...mine,
        ...town,
        ...county,
      },
      children,
    },
    contacts: {
      entities: {
        ...fields({
          Name: 'ContactName',
          FirstName: 'PersonFirstName',
          LastName: 'PersonLastName',
          PhoneNumber: ['WorkPhoneNumber', 'MobileNumber'],
          MobileNumber: 'MobileNumber',
          EmailAddress: 'EmailAddress',
          JobTitle: 'JobTitle',
          Title: 'JobTitle',
          Account: 'AccountName',
          City: 'City',
          Location: 'City',
          Owner: 'OwnerName',
        }),
        ...searchIn(['ContactName'], 'ContactName'),
        ...mine,
        ...town,
        ...countyOfAccount('AccountPartyId'),
      },
      children,
    },
    opportunities: {
      impliedConditions: [
        { attribute: 'StatusCode', operator: 'equals', defaultValue: 'OPEN', unlessPast: ['EffectiveDate'] },
      ],
      entities: {
        ...fields({
          Name: 'Name',
          Title: 'Name',
          Amount: 'Revenue',
          CloseDate: 'EffectiveDate',
          Status: 'StatusCode',
          Stage: 'SalesStage',
          WinProbability: 'WinProb',
          Description: 'Comments',
          Account: 'TargetPartyName',
          Contact: 'PrimaryContactPartyName',
          Guests: 'OpportunityContact.PERPartyId',
          FormerGuests: 'OpportunityContact.PERPartyId',
          Owner: 'OwnerName',
        }),
        ...searchIn(['Name'], 'PrimaryContactPartyName', 'EffectiveDate'),
        NUMBER: { params: [{ attribute: 'Revenue' }] },
        ...mine,
        ...placeOfAccount('TargetPartyId'),
        ...status('VK_Open', 'equals', 'OPEN'),
        VK_Overdue: {
          params: [
            { attribute: 'EffectiveDate', operator: 'lt', defaultValue: '[$sysdate]' },
            { attribute: 'StatusCode', operator: 'equals', defaultValue: 'OPEN' },
          ],
        },
        ...closed('VK_Won', 'WON'),
        ...closed('VK_Lost', 'LOST'),
        VK_Critical: { params: [{ attribute: 'CriticalFlag', operator: 'equals', defaultValue: true }] },
      },
      children,
    },
    leads: {
      entities: {
        ...fields({
          Name: 'Name',
          Title: 'Name',
          Status: 'StatusCode',
          Rank: 'Rank',
          Source: 'SourceCode',
          Description: 'Description',
          Amount: 'BudgetAmount',
          Account: 'CustomerPartyName',
          Contact: 'PrimaryContactPartyName',
          Owner: 'OwnerPartyName',
        }),
        ...searchIn(['Name'], 'PrimaryContactPartyName', 'CreationDate'),
        NUMBER: { params: [{ attribute: 'BudgetAmount' }] },
        ...mine,
        ...placeOfAccount('CustomerId'),
        ...status('VK_Open', 'in', 'UNQUALIFIED,QUALIFIED'),
        ...status('VK_Unqualified', 'equals', 'UNQUALIFIED'),
      },
      children,
    },
    tasks: {
      impliedConditions: [{ ...openTask, unlessPast: ['DueDate'], isForRelated: true }],
      entities: {
        ...fields({ ...activityFields, DueDate: 'DueDate', Priority: 'PriorityCode' }),
        ...typeOrSubject,
        ...searchIn(['Subject'], 'PrimaryContactName', 'DueDate'),
        ...alwaysMine,
        ...placeOfAccount('AccountId'),
        VK_Open: { params: [openTask] },
        ...status('VK_Completed', 'equals', 'COMPLETE'),
        ...status('VK_Canceled', 'equals', 'CANCELED'),
        VK_Overdue: { params: [{ attribute: 'DueDate', operator: 'lt', defaultValue: '[$sysdate]' }, openTask] },
        VK_AppointmentNextCurrent: {
          id: 'appointmentNextCurrent',
          values: {
            next: {
              key: 'nextTask',
              params: [{ attribute: 'DueDate', operator: 'gte', defaultValue: '[$sysdate]' }, openTask],
              sort: [{ attribute: 'DueDate', direction: 'ascending' }],
            },
          },
        },
      },
      children,
    },
    appointments: {
      // Leaves out series, because the search service also returns each of their appointments.
      conditions: [{ attribute: 'RecurRecType', operator: 'notequals', defaultValue: 'S' }],
      impliedConditions: [
        {
          attribute: 'ActivityEndDate',
          operator: 'gte',
          defaultValue: '[$sysdatetime]',
          unless: ['ActivityStartDate', 'StatusCode'],
          isForRelated: true,
        },
        { ...notCanceled, isForRelated: true },
      ],
      entities: {
        ...fields(timedActivityFields),
        ...searchIn(['Subject'], 'PrimaryContactName', 'ActivityStartDate', 'ActivityEndDate'),
        ...alwaysMine,
        ...activityWords,
        VK_Open: { params: [openTask] },
        ...status('VK_Completed', 'equals', 'COMPLETE'),
        ...status('VK_Canceled', 'equals', 'CANCELED'),
        VK_AppointmentNextCurrent: {
          id: 'appointmentNextCurrent',
          values: {
            next: { key: 'nextAppointment', ...upcoming },
            current: { key: 'currentAppointment', ...upcoming },
            last: { key: 'lastAppointment', ...past },
          },
        },
      },
      children,
    },
    callReports: {
      entities: {
        ...fields(timedActivityFields),
        ...searchIn(['Subject'], 'PrimaryContactName', 'ActivityStartDate'),
        ...alwaysMine,
        ...activityWords,
        VK_AppointmentNextCurrent: {
          id: 'appointmentNextCurrent',
          // Users can report a visit before its planned end.
          values: { last: { key: 'lastAppointment', ...past, params: [notCanceled] } },
        },
      },
      children,
    },
    // Calls that the user has logged without a report.
    interactions: {
      entities: {
        ...fields({
          Subject: 'Subject',
          Name: 'Subject',
          Title: 'Subject',
          StartDate: 'StartTime',
          Account: 'AccountPartyUniqueName',
          Contact: 'ContactPartyUniqueName',
        }),
        ...searchIn(['Subject'], 'ContactPartyUniqueName', 'StartTime'),
        ...alwaysMine,
        VK_ListValue: { values: { Call: { params: [] } } },
        VK_AppointmentNextCurrent: {
          id: 'appointmentNextCurrent',
          values: {
            last: { key: 'lastAppointment', params: [], sort: [{ attribute: 'StartTime', direction: 'descending' }] },
          },
        },
      },
      children: {},
    },
  },
  entityResourceMapping: { callReports: 'call reports' },
  entitySynonyms: {
    accounts: ['customers', 'customer', 'accounts', 'account'],
    opportunities: ['deals', 'deal', 'opportunities', 'opportunity'],
    appointments: ['meetings', 'meeting', 'appointments', 'appointment'],
  },
  operatorMapping: {
    VK_Operators: {
      above: 'gt',
      over: 'gt',
      after: 'gt',
      'more than': 'gt',
      below: 'lt',
      under: 'lt',
      before: 'lt',
      'less than': 'lt',
      by: 'lte',
      until: 'lte',
      'up to': 'lte',
      'at most': 'lte',
      since: 'gte',
      'at least': 'gte',
    },
  },
  systemEntities: { PERSON: ['name'], DATE: ['date'], TIME: ['date'], DURATION: ['startDate'], NUMBER: ['number'] },
};
