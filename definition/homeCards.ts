/**
 * Cards with this setting are only for administrators, who look after the whole team. This keeps the sample
 * salesperson's page short.
 */
const forAdministrators = { assignedRoles: ['CRV_WQF_SALES_ADMINISTRATOR_JOB'] };

/** Leaves out the records of colleagues, as the calendar does. */
const own = { id: 'RecordSet', operator: 'equals', value: 'RECORDS_RESOURCE' };

const reportChart = (id: string) => ({
  resource: 'dataVisualizationConfigs',
  type: 'visualization',
  id,
  ...forAdministrators,
});

/**
 * Cards of the home page, in their order. Only report charts may have the same resource, because records are stored by
 * resource.
 */
export const homeCards = [
  { resource: 'appointments', queryName: 'upcoming', dynamicParams: [own] },
  {
    resource: 'opportunities',
    // The card adds up only one page of records, which isn't enough for all open deals.
    queryName: 'closingSoon',
    dynamicParams: [own],
    aggregationField: [{ id: 'PrimaryRevenue.RevnAmount', name: 'Revenue' }],
    labelIds: { footer: 'home.CLOSING_SOON' },
  },
  {
    resource: 'tasks',
    queryName: 'dueSoon',
    dynamicParams: [{ id: 'DueDate', operator: 'lte', value: '[$sysdate+6]' }, own],
    renderDueToday: true,
    renderDuePast: true,
    renderDueFuture: true,
  },
  { resource: 'aroundMe' },
  { resource: 'salesSuggestions', queryName: 'open' },
  {
    resource: 'leads',
    id: 'leads',
    queryName: 'toFollow',
    // Saved search with which the search service calculates the card's sum.
    savedSearchQuuid: 'open-leads',
    renderCount: true,
    aggregationField: [{ id: 'BudgetAmount', name: 'BudgetAmount' }],
    ...forAdministrators,
  },
  { resource: 'lumafact', daysInPast: 30, labelIds: { header: 'home.COMPANY_NEWS' }, ...forAdministrators },
  { resource: 'dataVisualizationConfigs', ...forAdministrators },
  reportChart('1001'),
  reportChart('1002'),
  { resource: 'accounts', type: 'list', ...forAdministrators },
];
