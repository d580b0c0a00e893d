import { type model, services } from 'vkcore';
import { FormattingService } from '../../../shell/formatting/formattingService.ts';
import { isValues } from '../../../templates/record.ts';
import { findConversionRate } from '../../../templates/values/pendingDeals.ts';
import { type CardData, hasMore, rowsOf } from './item.ts';

const getCorporateCurrency = () =>
  services.UserSettingsProvider.getInstance().getProfileOption('QHT_COMMON_CORPORATE_CURRENCY');

const formatMoney = (amount: unknown, currency: string) =>
  FormattingService.getInstance().formatCurrencyOfCode(amount, currency);

/** Returns a whole amount, since conversion rates would add cents. Records without such a rate add nothing. */
const sumPipeline = (rows: readonly model.Row[], currency: string) =>
  Math.round(
    rows.reduce(
      (sum, row) => sum + (Number(row.get('Revenue')) * findConversionRate(row.currentValues, currency) || 0),
      0,
    ),
  );

/**
 * Returns the sum of the pipeline, or an empty text if there's no corporate currency. A "+" means that the server has
 * more records than were added up.
 */
export async function getOpenOpportunityPipelineAmount(data: CardData): Promise<string> {
  const currency = await getCorporateCurrency();
  return currency ? `${formatMoney(sumPipeline(rowsOf(data), currency), currency)}${hasMore(data) ? '+' : ''}` : '';
}

/** Returns the sum that the search service calculated for the card's field. */
export function getAggregatedValue({ cardSetting, rows: page }: CardData): string {
  const field = cardSetting?.aggregationField?.[0]?.name;
  if (!field || !Array.isArray(page?.aggregations)) return '0';
  const sums = page.aggregations.map((entry: unknown) => {
    const aggregates = isValues(entry) ? entry[field] : undefined;
    return isValues(aggregates) ? aggregates.sum : undefined;
  });
  return String(sums.findLast((sum) => sum !== undefined) ?? 0);
}

/**
 * Formats a currency field as money, and other numbers without decimals. Returns the amount unchanged if the field is
 * unknown.
 */
export function formatAmount(
  amount: string,
  field: { readonly attributeType?: string | undefined } | undefined,
  currency: string | undefined,
): string {
  if (!field) return amount;
  return field.attributeType === 'Currency' && currency ? formatMoney(amount, currency) : amount.replace(/\..*/, '');
}

export async function getFormattedAmount({ cardSetting }: CardData, amount: string): Promise<string> {
  const name = cardSetting?.aggregationField?.[0]?.name;
  if (!name) return amount;
  const field = await services.ElasticEntityHandler.getInstance().getElasticFieldDefinition(cardSetting.resource, name);
  return formatAmount(amount, field, await getCorporateCurrency());
}
