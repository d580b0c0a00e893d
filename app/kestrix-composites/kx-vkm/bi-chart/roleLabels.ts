import { log, services } from 'vkcore';
import { say } from '../../../i18n/reports.ts';
import { type ChartConfig, columnOf, parameterOf, resourceOf } from '../../../reports/chartConfig.ts';
import { isEmpty, type Values } from '../../../templates/record.ts';
import { getTypeDefinition } from '../../../userAccess/entityDetails.ts';

const roles = ['group', 'series', 'value'] as const;
type Role = (typeof roles)[number];

/** Labels of a chart's roles. `currency` is only set if the report names the currency of its values. */
export interface RoleLabels extends Readonly<Record<Role, string>> {
  readonly currency?: string | undefined;
  /** Type of the report's records, in the plural. Undefined if the report doesn't name it. */
  readonly records?: string | undefined;
}

function nameRole(config: ChartConfig, role: Role): string {
  const name = parameterOf(config, role)?.paramValue;
  if (isEmpty(name)) return '';
  return String(name).toLowerCase() === 'count' ? say('biReports.COUNT') : String(name);
}

function readCurrency(config: ChartConfig): string | undefined {
  const code = String(parameterOf(config, 'value')?.currency ?? '');
  return /^[A-Z]{3}$/.test(code) ? code : undefined;
}

/** Returns the labels that the report itself contains, for use until `findRoleLabels` has finished. */
export const readRoleLabels = (config: ChartConfig): RoleLabels => ({
  group: nameRole(config, 'group'),
  series: nameRole(config, 'series'),
  value: nameRole(config, 'value'),
  currency: readCurrency(config),
});

async function findRoleLabel(config: ChartConfig, role: Role, resource: string): Promise<string> {
  const parameter = parameterOf(config, role);
  const column = parameter && columnOf(parameter);
  const reportLabel = nameRole(config, role);
  if (!column) return reportLabel;
  const field = await services.ElasticEntityHandler.getInstance().getElasticFieldDefinition(resource, column);
  const isCount = String(parameter.paramValue).toLowerCase() === 'count';
  if (field?.displayLabel || isCount) return field?.displayLabel ?? reportLabel;
  const label = (await getTypeDefinition(resource)).getAttributeProperty(column, 'label');
  return isEmpty(label) ? reportLabel : String(label);
}

/** Returns the company's own labels for the attributes of the records. */
export async function findRoleLabels(config: ChartConfig, report: Values): Promise<RoleLabels> {
  const labels = readRoleLabels(config);
  const resource = isEmpty(report.objectResourceName) ? resourceOf(config) : String(report.objectResourceName);
  if (!resource) return labels;
  const records = await getTypeDefinition(resource).then(
    ({ label }) => label,
    () => undefined,
  );
  const results = await Promise.allSettled(roles.map((role) => findRoleLabel(config, role, resource)));
  const [group, series, value] = results.map((result) => {
    if (result.status === 'fulfilled') return result.value;
    log.VKCoreLogger.getLogger().error('Failed to find a label of a chart: ', result.reason);
    return undefined;
  });
  return {
    group: group ?? labels.group,
    series: series ?? labels.series,
    value: value ?? labels.value,
    currency: labels.currency,
    records,
  };
}
