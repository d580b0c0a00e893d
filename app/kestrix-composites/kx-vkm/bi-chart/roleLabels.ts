import { log, services } from 'vkcore';
import { say } from '../../../i18n/reports.ts';
import { type ChartConfig, columnOf, parameterOf, resourceOf } from '../../../reports/chartConfig.ts';
import { isEmpty, type Values } from '../../../templates/record.ts';
import { getTypeDefinition } from '../../../userAccess/entityDetails.ts';

const roles = ['group', 'series', 'value'] as const;
type Role = (typeof roles)[number];

/** Labels of a chart's roles. `currency` is only set if the values are money. */
export interface RoleLabels extends Readonly<Record<Role, string>> {
  readonly currency?: string | undefined;
}

function nameRole(config: ChartConfig, role: Role): string {
  const name = parameterOf(config, role)?.paramValue;
  if (isEmpty(name)) return '';
  return String(name).toLowerCase() === 'count' ? say('biReports.COUNT') : String(name);
}

/** Returns the labels that the report itself contains, for use until `findRoleLabels` has finished. */
export const readRoleLabels = (config: ChartConfig): RoleLabels => ({
  group: nameRole(config, 'group'),
  series: nameRole(config, 'series'),
  value: nameRole(config, 'value'),
});

async function findRoleLabel(config: ChartConfig, role: Role, resource: string) {
  const parameter = parameterOf(config, role);
  const column = parameter && columnOf(parameter);
  const reportLabel = nameRole(config, role);
  if (!column) return { label: reportLabel };
  const field = await services.ElasticEntityHandler.getInstance().getElasticFieldDefinition(resource, column);
  const isCount = String(parameter.paramValue).toLowerCase() === 'count';
  if (field?.displayLabel || isCount) return { label: field?.displayLabel ?? reportLabel, type: field?.attributeType };
  const label = (await getTypeDefinition(resource)).getAttributeProperty(column, 'label');
  return { label: isEmpty(label) ? reportLabel : String(label), type: field?.attributeType };
}

/** Returns the company's own labels for the attributes of the records. */
export async function findRoleLabels(config: ChartConfig, report: Values): Promise<RoleLabels> {
  const labels = readRoleLabels(config);
  const resource = isEmpty(report.objectResourceName) ? resourceOf(config) : String(report.objectResourceName);
  if (!resource) return labels;
  const results = await Promise.allSettled(roles.map((role) => findRoleLabel(config, role, resource)));
  const [group, series, value] = results.map((result) => {
    if (result.status === 'fulfilled') return result.value;
    log.VKCoreLogger.getLogger().error('Failed to find a label of a chart: ', result.reason);
    return undefined;
  });
  const isMoney = value && 'type' in value && value.type === 'Currency';
  return {
    group: group?.label ?? labels.group,
    series: series?.label ?? labels.series,
    value: value?.label ?? labels.value,
    currency: isMoney ? await findCurrency() : undefined,
  };
}

const findCurrency = async () =>
  (await services.UserSettingsProvider.getInstance().getProfileOption('QHT_COMMON_CORPORATE_CURRENCY')) || undefined;
