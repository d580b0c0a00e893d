/** The sample salesperson's page stays calm: these cards are for those who look after the whole team. */
const forAdministrators = { assignedRoles: ['CRV_WQF_SALES_ADMINISTRATOR_JOB'] };

const reportChart = (id: string) => ({
  resource: 'dataVisualizationConfigs',
  type: 'visualization',
  id,
  ...forAdministrators,
});

/** The cards of the home page, in their order. Records are kept by their type, so no two cards may list the same. */
export const homeCards = [
  { resource: 'appointments', queryName: 'upcoming' },
  {
    resource: 'opportunities',
    // The card adds up one page of records, which the whole pipeline would outgrow.
    queryName: 'closingSoon',
    aggregationField: [{ id: 'PrimaryRevenue.RevnAmount', name: 'Revenue' }],
    labelIds: { footer: 'home.CLOSING_SOON' },
  },
  {
    resource: 'tasks',
    queryName: 'dueSoon',
    dynamicParams: [{ id: 'DueDate', operator: 'lte', value: '[$sysdate+6]' }],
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
    // Only the search service adds up.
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
