interface Template {
  readonly attribute: string;
  readonly operator?: string;
  readonly defaultValue?: string | number | boolean;
}

/** Maps the words that users say for fields to the attributes of a type. */
const fields = (attributes: Readonly<Record<string, string>>) => ({
  VK_StandardFields: {
    values: Object.fromEntries(Object.entries(attributes).map(([word, key]) => [word, { key }])),
  },
});

/** Selects the attributes in which the assistant searches for free text, people and dates. */
const searchIn = (texts: readonly string[], person?: string, date?: string) => ({
  default: { params: texts.map((attribute): Template => ({ attribute, operator: 'contains' })) },
  ...(person && { PERSON: { params: [{ attribute: person, operator: 'contains' }] } }),
  ...(date && {
    DATE: { params: [{ attribute: date }] },
    DURATION: { params: [{ attribute: date }] },
  }),
});

const notes = { entities: { ...fields({ Text: 'NoteTxt', Type: 'NoteTypeCode' }), ...searchIn([]) } };
const attachments = { entities: { ...fields({ Title: 'Title', Name: 'FileName' }), ...searchIn(['Title']) } };
const children = { Note: notes, Attachment: attachments };

const activityFields = {
  Subject: 'Subject',
  Name: 'Subject',
  Type: 'ActivityTypeCode',
  Status: 'StatusCode',
  Priority: 'PriorityCode',
  Description: 'ActivityDescription',
  Account: 'AccountName',
  Contact: 'PrimaryContactName',
  Owner: 'OwnerName',
};

const latestFirst = {
  key: 'latestFirst',
  sort: [{ attribute: 'ActivityStartDate', direction: 'descending' }],
} as const;
const earliestFirst = {
  key: 'earliestFirst',
  sort: [{ attribute: 'ActivityStartDate', direction: 'ascending' }],
} as const;

const timedActivityFields = {
  ...activityFields,
  StartDate: 'ActivityStartDate',
  EndDate: 'ActivityEndDate',
  Location: 'Location',
};
const notCanceled = { attribute: 'StatusCode', operator: 'notequals', defaultValue: 'CANCELED' };
const appointmentTimes = {
  params: [{ attribute: 'ActivityEndDate', operator: 'gt', defaultValue: '[$sysdatetime]' }, notCanceled],
  sort: [{ attribute: 'ActivityStartDate', direction: 'ascending' }],
};

const isOpenTask = { attribute: 'StatusCode', operator: 'in', defaultValue: 'NOT_STARTED,IN_PROGRESS,ON_HOLD' };

/** Order of lists such as "my biggest deals" or "the newest leads". */
const byAmount = (attribute: string, closeDate?: string) => ({
  VK_Order: {
    id: 'order',
    values: {
      largest: { key: 'largestFirst', sort: [{ attribute, direction: 'descending' }] },
      smallest: { key: 'smallestFirst', sort: [{ attribute, direction: 'ascending' }] },
      newest: { key: 'newestFirst', sort: [{ attribute: 'CreationDate', direction: 'descending' }] },
      oldest: { key: 'oldestFirst', sort: [{ attribute: 'CreationDate', direction: 'ascending' }] },
      // "The last deal that we lost"
      last: { key: 'latestFirst', sort: [{ attribute: closeDate ?? 'CreationDate', direction: 'descending' }] },
      // "Which one closes first?"
      ...(closeDate && {
        earliest: { key: 'earliestFirst', sort: [{ attribute: closeDate, direction: 'ascending' }] },
      }),
    },
  },
});

/** Conditions for "my" and "open" records. */
const mine = { VK_Mine: { params: [{ attribute: '_userRelevantItems', operator: 'equals', defaultValue: true }] } };
const open = (operator: string, defaultValue: string) => ({
  VK_Open: { params: [{ attribute: 'StatusCode', operator, defaultValue }] },
});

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
          // Companies have only one number.
          MobileNumber: 'PhoneNumber',
          EmailAddress: 'EmailAddress',
          City: 'City',
          County: 'County',
          Location: 'City',
          Industry: 'IndustryCode',
          Occupation: 'IndustryCode',
          Type: 'Type',
          Tier: 'AccountScoringTier',
          Health: 'AccountScore',
          Owner: 'OwnerName',
          Contact: 'PrimaryContactName',
          LastContact: 'LastContactDate',
          LastMeeting: 'LastContactDate',
          NextStep: 'NextStep',
          Website: 'URL',
          Employees: 'EmployeesTotal',
          CreditLimit: 'CreditLimit',
          Created: 'CreationDate',
          Amount: 'SumOfOpenOpportunitiesRevenue',
        }),
        ...searchIn(['OrganizationName'], 'PrimaryContactName', 'LastContactDate'),
        // "My biggest customers"
        ...byAmount('SumOfOpenOpportunitiesRevenue'),
        ...mine,
      },
      children,
    },
    contacts: {
      entities: {
        ...fields({
          Name: 'ContactName',
          FirstName: 'PersonFirstName',
          LastName: 'PersonLastName',
          PhoneNumber: 'WorkPhoneNumber',
          MobileNumber: 'MobileNumber',
          EmailAddress: 'EmailAddress',
          JobTitle: 'JobTitle',
          Occupation: 'JobTitle',
          Title: 'JobTitle',
          Account: 'AccountName',
          City: 'City',
          Location: 'City',
          Owner: 'OwnerName',
        }),
        ...searchIn(['ContactName'], 'ContactName'),
        ...mine,
      },
      children,
    },
    opportunities: {
      impliedConditions: [
        {
          attribute: 'StatusCode',
          operator: 'equals',
          defaultValue: 'OPEN',
          unless: ['EffectiveDate'],
          isForCurrentPeriod: true,
        },
      ],
      entities: {
        ...fields({
          Name: 'Name',
          Amount: 'Revenue',
          CloseDate: 'EffectiveDate',
          DueDate: 'EffectiveDate',
          Status: 'StatusCode',
          Stage: 'SalesStage',
          Reason: 'ReasonWonLostCode',
          WinProbability: 'WinProb',
          Created: 'CreationDate',
          Account: 'TargetPartyName',
          Contact: 'PrimaryContactPartyName',
          Owner: 'OwnerName',
          Description: 'Comments',
        }),
        ...searchIn(['Name'], 'PrimaryContactPartyName', 'EffectiveDate'),
        NUMBER: { params: [{ attribute: 'Revenue' }] },
        ...byAmount('Revenue', 'EffectiveDate'),
        ...mine,
        ...open('equals', 'OPEN'),
        VK_Completed: { params: [{ attribute: 'StatusCode', operator: 'in', defaultValue: 'WON,LOST,NO_SALE' }] },
      },
      children,
    },
    leads: {
      entities: {
        ...fields({
          Name: 'Name',
          Status: 'StatusCode',
          Rank: 'Rank',
          Source: 'SourceCode',
          Created: 'CreationDate',
          Amount: 'BudgetAmount',
          Account: 'CustomerPartyName',
          Contact: 'PrimaryContactPartyName',
          EmailAddress: 'PrimaryContactEmailAddress',
          Owner: 'OwnerPartyName',
          Description: 'Description',
        }),
        ...searchIn(['Name'], 'PrimaryContactPartyName', 'CreationDate'),
        NUMBER: { params: [{ attribute: 'BudgetAmount' }] },
        ...byAmount('BudgetAmount'),
        ...mine,
        ...open('in', 'UNQUALIFIED,QUALIFIED'),
      },
      children,
    },
    tasks: {
      // `isForRelated`: also applies to the tasks of another record, as in "her tasks". With "inLists", it doesn't
      // apply if the user wants to change one of them: "add a note to the meeting with Eoin" can mean one that is over.
      impliedConditions: [{ ...isOpenTask, isForRelated: true }],
      entities: {
        ...fields({ ...activityFields, DueDate: 'DueDate' }),
        ...searchIn(['Subject'], 'PrimaryContactName', 'DueDate'),
        VK_Order: {
          id: 'order',
          values: {
            earliest: { key: 'earliestFirst', sort: [{ attribute: 'DueDate', direction: 'ascending' }] },
            oldest: { key: 'earliestFirst', sort: [{ attribute: 'DueDate', direction: 'ascending' }] },
          },
        },
        VK_Open: { params: [isOpenTask] },
        VK_Completed: { params: [{ attribute: 'StatusCode', operator: 'equals', defaultValue: 'COMPLETE' }] },
        VK_Overdue: {
          params: [{ attribute: 'DueDate', operator: 'lt', defaultValue: '[$sysdate]' }, isOpenTask],
        },
      },
      children,
    },
    appointments: {
      // Excludes series, since the search service also returns each of their appointments.
      conditions: [{ attribute: 'RecurRecType', operator: 'notequals', defaultValue: 'S' }],
      impliedConditions: [
        {
          attribute: 'ActivityEndDate',
          operator: 'gte',
          defaultValue: '[$sysdatetime]',
          unless: ['ActivityStartDate'],
          isForRelated: 'inLists',
        },
        notCanceled,
      ],
      entities: {
        ...fields(timedActivityFields),
        ...searchIn(['Subject'], 'PrimaryContactName', 'ActivityStartDate'),
        // "What was my last meeting?"
        VK_Order: {
          id: 'order',
          values: {
            last: latestFirst,
            earliest: earliestFirst,
          },
        },
        VK_AppointmentNextCurrent: {
          id: 'appointmentNextCurrent',
          values: {
            next: { key: 'nextAppointment', ...appointmentTimes },
            current: { key: 'currentAppointment', ...appointmentTimes },
          },
        },
      },
      children,
    },
    callReports: {
      entities: {
        ...fields(timedActivityFields),
        ...searchIn(['Subject'], 'PrimaryContactName', 'ActivityStartDate'),
        VK_Order: {
          id: 'order',
          values: {
            last: latestFirst,
            newest: latestFirst,
            oldest: earliestFirst,
          },
        },
      },
      children,
    },
  },
  entityResourceMapping: { callReports: 'call reports' },
  entitySynonyms: {
    accounts: ['accounts', 'account'],
    opportunities: ['deals', 'deal', 'opportunities', 'opportunity'],
    appointments: ['meetings', 'meeting', 'appointments', 'appointment'],
  },
  operatorMapping: {
    VK_Operators: {
      above: 'gt',
      over: 'gt',
      after: 'gt',
      'more than': 'gt',
      'bigger than': 'gt',
      'larger than': 'gt',
      'higher than': 'gt',
      'greater than': 'gt',
      below: 'lt',
      under: 'lt',
      before: 'lt',
      'less than': 'lt',
      'smaller than': 'lt',
      'lower than': 'lt',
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
