// The report service requires all members, even the empty ones.

const noPairs = [{ name: '', value: '' }];

/**
 * A mask of 'Sales' is sent as '*Sales', which matches the end of a name. Without a mask, the
 * member stays empty.
 */
export const getCatalogBody = (path: string, mask: string | undefined, sessionId: string) => ({
  path,
  mask: mask ? `*${mask}` : '',
  resolveLinks: '',
  options: {
    filter: { itemInfoFilters: noPairs, dummy: '' },
    includeACL: '',
    withPermission: '',
    withPermissionMask: '',
    withAttributes: '',
    withAttributesMask: '',
  },
  sessionId,
  searchParamsLookIn: 'JUST_THIS_FOLDER',
});

/**
 * Switches and numbers are sent as strings. The bodies share the `noPairs` array, so changing it
 * in one body would change later requests too.
 */
export const getReportBody = (reportPath: string, filterExpressions: readonly string[], sessionId: string) => ({
  report: { reportPath, reportXml: '' },
  outputFormat: 'WYKRowsetSchemaAndData',
  executionOptions: { async: 'false', maxRowsPerPage: '5', refresh: 'true', presentationInfo: 'true', type: '' },
  reportParams: {
    filterExpressions,
    variables: noPairs,
    nameValues: noPairs,
    templateInfos: [
      { templateForEach: '', templateIterator: '', instance: [{ instanceName: '', nameValues: noPairs }] },
    ],
    viewName: '',
  },
  sessionId,
});
