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

const timedActivityFields = {
  ...activityFields,
  StartDate: 'ActivityStartDate',
  EndDate: 'ActivityEndDate',
  Location: 'Location',
};
const appointmentTimes = {
  params: [{ attribute: 'ActivityEndDate', operator: 'gt', defaultValue: '[$sysdatetime]' }],
  sort: [{ attribute: 'ActivityStartDate', direction: 'ascending' }],
};

/** Conditions for "my" and "open" records. */
const mine = { VK_Mine: { params: [{ attribute: '_userRelevantItems', operator: 'equals', defaultValue: true }] } };
const open = (operator: string, ...statuses: readonly string[]) => ({
  VK_Open: { params: statuses.map((defaultValue) => ({ attribute: 'StatusCode', operator, defaultValue })) },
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
          EmailAddress: 'EmailAddress',
          City: 'City',
          Industry: 'IndustryCode',
          Type: 'Type',
          Owner: 'OwnerName',
          Contact: 'PrimaryContactName',
          LastContact: 'LastContactDate',
          Amount: 'SumOfOpenOpportunitiesRevenue',
        }),
        ...searchIn(['OrganizationName'], 'PrimaryContactName', 'LastContactDate'),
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
          Title: 'JobTitle',
          Account: 'AccountName',
          City: 'City',
          Owner: 'OwnerName',
        }),
        ...searchIn(['ContactName'], 'ContactName'),
        ...mine,
      },
      children,
    },
    opportunities: {
      impliedConditions: [
        { attribute: 'StatusCode', operator: 'equals', defaultValue: 'OPEN', unless: ['EffectiveDate'] },
      ],
      entities: {
        ...fields({
          Name: 'Name',
          Amount: 'Revenue',
          CloseDate: 'EffectiveDate',
          Status: 'StatusCode',
          Stage: 'SalesStage',
          WinProbability: 'WinProb',
          Account: 'TargetPartyName',
          Contact: 'PrimaryContactPartyName',
          Owner: 'OwnerName',
        }),
        ...searchIn(['Name'], 'PrimaryContactPartyName', 'EffectiveDate'),
        NUMBER: { params: [{ attribute: 'Revenue' }] },
        ...mine,
        ...open('equals', 'OPEN'),
      },
      children,
    },
    leads: {
      entities: {
        ...fields({
          Name: 'Name',
          Status: 'StatusCode',
          Amount: 'BudgetAmount',
          Account: 'CustomerPartyName',
          Contact: 'PrimaryContactPartyName',
          Owner: 'OwnerPartyName',
        }),
        ...searchIn(['Name'], 'PrimaryContactPartyName'),
        ...mine,
        ...open('notequals', 'CONVERTED', 'RETIRED'),
      },
      children,
    },
    tasks: {
      impliedConditions: [
        { attribute: 'StatusCode', operator: 'notequals', defaultValue: 'COMPLETE', isForRelated: true },
      ],
      entities: {
        ...fields({ ...activityFields, DueDate: 'DueDate' }),
        ...searchIn(['Subject'], 'PrimaryContactName', 'DueDate'),
        ...open('notequals', 'COMPLETE'),
        VK_Completed: { params: [{ attribute: 'StatusCode', operator: 'equals', defaultValue: 'COMPLETE' }] },
        VK_Overdue: {
          params: [
            { attribute: 'DueDate', operator: 'lt', defaultValue: '[$sysdate]' },
            { attribute: 'StatusCode', operator: 'notequals', defaultValue: 'COMPLETE' },
          ],
        },
      },
      children,
    },
    appointments: {
      impliedConditions: [
        {
          attribute: 'ActivityEndDate',
          operator: 'gte',
          defaultValue: '[$sysdatetime]',
          unless: ['ActivityStartDate'],
        },
      ],
      entities: {
        ...fields(timedActivityFields),
        ...searchIn(['Subject'], 'PrimaryContactName', 'ActivityStartDate'),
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
      entities: { ...fields(timedActivityFields), ...searchIn(['Subject'], 'PrimaryContactName', 'ActivityStartDate') },
      children,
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
