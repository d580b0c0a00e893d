import { isValues, type Values } from '../templates/record.ts';
import type { ConfiguredReport } from './reportConfigs.ts';

/** Restricts a report to the record from whose page it was opened. */
export interface RecordFilter {
  /** Column in the report service's own syntax. */
  readonly column: string;
  readonly value: unknown;
}

const quoteColumn = (attribute: string) => `"${attribute.replaceAll('.', '"."')}"`;

/** Returns the filter for a record. Only the configuration's first filter is used. Undefined if the report has none. */
export function findRecordFilter(
  report: ConfiguredReport | undefined,
  record: Values | undefined,
): RecordFilter | undefined {
  const [mapping]: readonly unknown[] = Array.isArray(report?.reportFilters) ? report.reportFilters : [];
  if (!record || !isValues(mapping)) return undefined;
  const { biAttribute, restAttribute } = mapping;
  if (typeof biAttribute !== 'string' || typeof restAttribute !== 'string') return undefined;
  return { column: quoteColumn(biAttribute), value: record[restAttribute] };
}

const escapeText = (value: unknown) =>
  String(value ?? '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;');

const namespaces = {
  wyk: 'com.tarnell.analytics.web/report/v1.1',
  wykx: 'com.tarnell.analytics.web/expression/v1.1',
  xsi: 'http://www.w3.org/2001/XMLSchema-instance',
  xsd: 'http://www.w3.org/2001/XMLSchema',
};

const declarations = Object.entries(namespaces).map(([prefix, uri]) => ` xmlns:${prefix}="${uri}"`);

const expression = (attributes: string, content: string) => `<wykx:expr ${attributes}>${content}</wykx:expr>`;

/**
 * Returns the filter in the report service's XML format. The service adds the angle brackets around the CDATA section.
 */
export function toFilterExpression({ column, value }: RecordFilter): string {
  const comparison = expression(
    'xsi:type="wykx:comparison" op="equal"',
    expression('xsi:type="wykx:sqlExpression"', column) + expression('xsi:type="xsd:string"', escapeText(value)),
  );
  return `![CDATA[ ${expression(`xsi:type="wykx:logical" op="and"${declarations.join('')}`, comparison)} ]]`;
}
