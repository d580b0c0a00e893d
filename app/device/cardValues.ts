import { type model, scan } from 'vkcore';

/**
 * Converts the fields of a business card to the values of a new lead or contact. This module is only loaded when the
 * user scans a card.
 */
export function transformCard(row: model.Row, objectName: string, fields: scan.CardFields) {
  const provider = scan.ScanResultProvider.getInstance();
  return objectName === 'leads'
    ? provider.transformToSalesLeadObject(fields, row)
    : provider.transformToContactObject(fields, row);
}
