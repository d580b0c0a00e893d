/** The cards of the home page, each a list of records. */
export const homeCards = [
  { resource: 'appointments', queryName: 'upcoming' },
  {
    resource: 'opportunities',
    queryName: 'openPipeline',
    aggregationField: [{ id: 'Revenue', name: 'Revenue' }],
  },
  {
    resource: 'tasks',
    queryName: 'dueSoon',
    dynamicParams: [{ id: 'DueDate', operator: 'lte', value: '[$sysdate+6]' }],
  },
  { resource: 'salesSuggestions', queryName: 'open' },
];
