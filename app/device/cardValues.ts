import { type model, scan } from 'vkcore';

/** The values of a new lead or contact. Loaded with the first card that was read. */
export function transformCard(row: model.Row, objectName: string, fields: scan.CardFields) {
  const provider = scan.ScanResultProvider.getInstance();
  return objectName === 'leads'
    ? provider.transformToSalesLeadObject(fields, row)
    : provider.transformToContactObject(fields, row);
}
