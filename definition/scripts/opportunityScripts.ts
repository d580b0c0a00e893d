import type { ObjectType } from '../authoring/objectType.ts';
import { companyCurrency, conversionRates } from '../currencies.ts';
import { stages } from '../demo/world/catalogue.ts';
import { leads } from '../objects/leads.ts';
import { opportunities } from '../objects/opportunities.ts';
import { declareProposals } from './proposals.ts';
import type { StandardScript } from './standardScript.ts';

/** Probability in percent, by sales stage. */
const chances = Object.fromEntries(stages.map(({ code, probability }) => [code, probability]));

const readClosingState = `
  const status = row.getColumn('StatusCode');
  const isClosed = Boolean(status) && status !== 'OPEN';
  // Deals that were closed before reasons were asked for can still be edited.
  const isClosedNow = isClosed && (row.isNew() || row.getOriginalValues()?.StatusCode !== status);
  const lacksReason = isClosedNow && !row.getColumn('ReasonWonLostCode');`;

const declareToDay = `
      const toDay = (date) =>
        [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0')).join('-');
      const inAMonth = () => {
        const date = new Date();
        date.setDate(date.getDate() + 30);
        return toDay(date);
      };`;

const declareFindListPrice = `
      const findListPrice = (key) => {
        const catalog = query('catalogProductItems');
        catalog.addDynamicParam({ field: 'InventoryItemId', operator: 'equals', value: key });
        return catalog.execute(0, 1)[0]?.getColumn('ListPrice');
      };`;

/**
 * Declares a function that proposes the total of the products as the revenue of a deal, as the server will calculate
 * it. If the user has agreed on another revenue, only changes of the products are added to it.
 */
const declareProposeRevenue = `${declareProposals}
      const proposeRevenue = () => {
        const before = row.getOriginalValues() ?? {};
        const roundToCents = (amount) => Math.round(amount * 100) / 100;
        const sumOf = (products) =>
          roundToCents((products?.items ?? []).reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0));
        const [oldSum, newSum] = [before.ChildRevenue, row.getColumn('ChildRevenue')].map(sumOf);
        const revenue = Number(before.Revenue) || 0;
        const enteredEstimate = row.getColumn('EnteredEstimate');
        const estimate = enteredEstimate || Number(revenue > oldSum ? revenue : before.EstimatedRevenue) || 0;
        const isEntered = !canPropose('Revenue') && !isSame(before.Revenue, row.getColumn('Revenue'));
        if (isEntered && !enteredEstimate) return;
        if (oldSum > 0 && newSum !== oldSum && !isSame(before.CurrencyCode, row.getColumn('CurrencyCode'))) {
          const rates = ${JSON.stringify(conversionRates)};
          const rate = (rates[before.CurrencyCode] ?? 1) / (rates[row.getColumn('CurrencyCode')] ?? 1);
          // The rounded prices would make the revenue change by a cent when the user returns to the first currency.
          const factor = Math.abs((oldSum * rate) / newSum - 1) < 0.001 ? rate : newSum / oldSum;
          const convert = (amount) => (amount === oldSum ? newSum : roundToCents(amount * factor));
          propose('Revenue', convert(revenue));
          if (before.EstimatedRevenue) row.setColumn('EstimatedRevenue', convert(Number(before.EstimatedRevenue)));
          return;
        }
        if (estimate > 0 && newSum > estimate) row.setColumn('EstimatedRevenue', estimate);
        if (enteredEstimate) {
          row.setColumn('Revenue', Math.max(estimate, newSum));
          return;
        }
        const agreedRevenue = roundToCents(revenue + newSum - oldSum);
        // An agreed discount that exceeds the remaining products no longer applies.
        const discounted = revenue > 0 && agreedRevenue <= 0 ? newSum : Math.max(0, agreedRevenue);
        if (newSum === oldSum) propose('Revenue', before.Revenue ?? null);
        else if (revenue < oldSum) propose('Revenue', discounted);
        else propose('Revenue', Math.max(estimate, newSum));
      };`;

/** Credits can have a negative price instead. */
const requireQuantity = (type: ObjectType, child: string): StandardScript => ({
  scriptId: `${type.name}-quantity`,
  type,
  child,
  on: ['beforeSave'],
  content: `
    if (Number(childRow.getColumn('Quantity')) <= 0) outcome.setErrorMessage('Enter a quantity above 0.');`,
});

export const opportunityScripts: readonly StandardScript[] = [
  requireQuantity(opportunities, 'ChildRevenue'),
  requireQuantity(leads, 'WqjProdAssoc1'),
  {
    scriptId: 'opportunityDefaults',
    type: opportunities,
    on: ['onCreate'],
    content: `${declareToDay}
      if (!row.getColumn('EffectiveDate')) row.setColumn('EffectiveDate', inAMonth());
      row.setColumn('WinProb', row.getColumn('WinProb') ?? ${chances.QUALIFICATION});
      row.setColumn('ProposedWinProb', row.getColumn('WinProb'));`,
  },
  {
    scriptId: 'opportunityChance',
    type: opportunities,
    on: ['onFieldValueChange'],
    // Closing a deal also sets its date to today, unless the user has chosen a past one. If they have typed a day of
    // the last weeks without a year, it has become next year's. Reopening a deal later needs a new date. A probability
    // that the user has typed stays until the deal is closed.
    content: `${declareToDay}${declareProposals}
      const chances = ${JSON.stringify(chances)};
      const changed = context.getAttribute();
      const stage = row.getColumn('SalesStage');
      // The stages of closed deals have the same codes as their statuses.
      if (changed === 'SalesStage' && stage && !(stage in chances)) row.setColumn('StatusCode', stage);${readClosingState}
      if (changed === 'StatusCode') {
        const before = row.getOriginalValues()?.SalesStage;
        row.setColumn('SalesStage', isClosed ? status : before in chances ? before : 'NEGOTIATION');
      }
      if (['StatusCode', 'SalesStage'].includes(changed)) {
        const [today, date, dateBefore] = [toDay(new Date()), row.getColumn('EffectiveDate'), row.getOriginalValues()?.EffectiveDate];
        const wasClosed = !['OPEN', undefined].includes(row.getOriginalValues()?.StatusCode);
        if (wasClosed) {
          const openDate = dateBefore > today ? dateBefore : inAMonth();
          const newDate = isClosedNow ? today : isClosed ? dateBefore : openDate;
          if (canPropose('EffectiveDate', dateBefore)) propose('EffectiveDate', newDate);
        } else if (isClosedNow && (date > today || (!row.isNew() && date === dateBefore))) {
          const aYearEarlier = (Number(date.slice(0, 4)) - 1) + date.slice(4);
          const isRecent = date !== dateBefore && new Date(today) - new Date(aYearEarlier) < 60 * 24 * 60 * 60 * 1000;
          row.setColumn('EffectiveDate', isRecent ? aYearEarlier : today);
        }
        else if (!isClosed && dateBefore && date === today) row.setColumn('EffectiveDate', dateBefore);
      }
      // A change that the user takes back restores the probability as well.
      const original = row.getOriginalValues() ?? {};
      const isUndone = ['StatusCode', 'SalesStage'].every((name) => isSame(row.getColumn(name), original[name]));
      const usualChance = isClosed ? (status === 'WON' ? 100 : 0) : chances[row.getColumn('SalesStage')];
      const chance = isUndone && !row.isNew() ? original.WinProb : usualChance;
      const isFree = isClosed || canPropose('WinProb', row.getOriginalValues()?.WinProb);
      if (['StatusCode', 'SalesStage'].includes(changed) && chance !== undefined && isFree) propose('WinProb', chance);
      // If the user opens the deal again before the server knows that it was closed, nothing has changed.
      const { SalesStage, WinProb, EffectiveDate, StatusCode, OpenValues } = original;
      if (isClosed && StatusCode === 'OPEN') row.setColumn('OpenValues', { SalesStage, WinProb, EffectiveDate });
      if (changed === 'StatusCode' && !isClosed && OpenValues)
        for (const [name, value] of Object.entries(OpenValues)) propose(name, value);`,
  },
  {
    scriptId: 'opportunityForm',
    type: opportunities,
    on: ['onLoad', 'onFieldValueChange'],
    content: `${readClosingState}
      row.setColumnVisible('ReasonWonLostCode', isClosed);
      row.setColumnMandatory('ReasonWonLostCode', isClosedNow);
      row.setColumnVisible('WinProb', !isClosed);
      row.setColumnUpdatable('SalesStage', !isClosed);`,
  },
  {
    scriptId: 'opportunityProbability',
    type: opportunities,
    on: ['beforeSave'],
    content: `
      const chance = Number(row.getColumn('WinProb') ?? 0);
      if (!(chance >= 0 && chance <= 100)) outcome.setErrorMessage('Enter a win probability from 0 to 100.');`,
  },
  {
    scriptId: 'opportunityReason',
    type: opportunities,
    on: ['beforeSave'],
    content: `${readClosingState}
      if (lacksReason) outcome.setErrorMessage('Choose a reason before you close this opportunity.');`,
  },
  {
    scriptId: 'opportunityRate',
    type: opportunities,
    on: ['beforeSave'],
    // Only the server writes the rate. Until it does, the pipeline needs one for the deal.
    content: `
      row.setColumn('CrmConversionRate', ${JSON.stringify(conversionRates)}[row.getColumn('CurrencyCode')] ?? null);`,
  },
  {
    scriptId: 'productCurrency',
    type: opportunities,
    on: ['onLoad', 'onFieldValueChange'],
    // Another currency, also one proposed for a new account, converts prices that are still the catalog's. The numbers
    // of other prices stay, since users have typed or agreed on them. Saved prices are in the saved currency: if a
    // colleague has changed it, they stay. If the user has chosen another one, a colleague's new prices are converted.
    content: `${declareFindListPrice}${declareProposeRevenue}
      const rates = ${JSON.stringify(conversionRates)};
      const convert = (price, from, to) => Math.round(((price * (rates[from] ?? 1)) / (rates[to] ?? 1)) * 100) / 100;
      const products = row.getColumn('ChildRevenue');
      const currency = row.getColumn('CurrencyCode');
      const original = row.getOriginalValues() ?? {};
      const previousCurrency = row.getColumn('PriceCurrency') ?? original.CurrencyCode;
      row.setColumn('PriceCurrency', currency);
      const describePrice = ({ RevnId, UnitPrice }) => RevnId + ': ' + UnitPrice;
      const savedPrices = (original.ChildRevenue?.items ?? []).map(describePrice);
      const seenPrices = row.getColumn('SeenPrices') ?? savedPrices;
      row.setColumn('SeenPrices', savedPrices);
      const findPrice = (product) => {
        const { InventoryItemId, UnitPrice } = product;
        const price = describePrice(product);
        const isSaved = savedPrices.includes(price);
        if (isSaved && isSame(currency, original.CurrencyCode)) return UnitPrice;
        if (isSaved && !seenPrices.includes(price)) return convert(UnitPrice, original.CurrencyCode, currency);
        const listPrice = !isSame(currency, previousCurrency) && InventoryItemId && findListPrice(InventoryItemId);
        const isListPrice = listPrice && convert(listPrice, '${companyCurrency}', previousCurrency) === Number(UnitPrice);
        return isListPrice ? convert(listPrice, '${companyCurrency}', currency) : UnitPrice;
      };
      let isConverted = false;
      for (const product of products?.items ?? []) {
        const price = findPrice(product);
        if (isSame(price, product.UnitPrice)) continue;
        Object.assign(product, { UnitPrice: price, RevnAmount: Math.round(product.Quantity * price * 100) / 100 });
        isConverted = true;
      }
      if (isConverted) row.setColumn('ChildRevenue', products);
      // The user may have removed a product.
      if (isConverted || context.getAttribute() === 'ChildRevenue') proposeRevenue();`,
  },
  {
    scriptId: 'opportunityEstimate',
    type: opportunities,
    on: ['onFieldValueChange'],
    // A revenue that the user enters before the first product is an estimate, and one that they enter later a discount.
    content: `
      const hasProducts = row.getColumn('ChildRevenue')?.items?.length > 0;
      if (context.getAttribute() === 'Revenue')
        row.setColumn('EnteredEstimate', hasProducts ? undefined : row.getColumn('Revenue'));`,
  },
  {
    scriptId: 'opportunityRevenue',
    type: opportunities,
    on: ['beforeSave'],
    // Includes products that the user has removed. The server calculates the revenue of the deals that it knows, since
    // colleagues may have changed other products. Then the proposal is only shown in the form. Another currency is an
    // exception: the server gets the converted prices before the currency, and can't tell that the revenue has to follow.
    content: `${declareProposeRevenue}
      const { Revenue, EstimatedRevenue, CurrencyCode } = row.getOriginalValues() ?? {};
      const isKnown = !row.isNew() && Number.isFinite(Number(row.getColumn('OptyId')));
      if (!isKnown || !isSame(CurrencyCode, row.getColumn('CurrencyCode'))) proposeRevenue();
      else if (canPropose('Revenue', Revenue)) {
        row.setColumn('Revenue', Revenue);
        row.setColumn('EstimatedRevenue', EstimatedRevenue);
        row.setColumn('ProposedRevenue', undefined);
      }`,
  },
  {
    scriptId: 'productPrice',
    type: opportunities,
    child: 'ChildRevenue',
    on: ['beforeSave'],
    // Without a price, the product would silently drop out of the deal's revenue. A required field wouldn't accept 0.
    content: `
      const isEmpty = ['', null, undefined].includes(childRow.getColumn('UnitPrice'));
      if (isEmpty && childRow.getColumn('InventoryItemId')) outcome.setErrorMessage('Enter a price. It can be 0.');`,
  },
  {
    scriptId: 'productRevenue',
    type: opportunities,
    child: 'ChildRevenue',
    on: ['onFieldValueChange'],
    content: `${declareFindListPrice}${declareProposeRevenue}
      const changed = context.getAttribute();
      const round = (amount) => Math.round(amount * 100) / 100;
      const read = (name) => Number.parseFloat(childRow.getColumn(name));
      if (changed === 'ProdGroupName') {
        // The catalog's price is in the company's currency. A price that the user has typed is in that of the deal.
        const rate = ${JSON.stringify(conversionRates)}[row.getColumn('CurrencyCode')] ?? 1;
        const product = childRow.getColumn('InventoryItemId');
        if (product && rate !== 1 && Number(findListPrice(product)) === read('UnitPrice'))
          childRow.setColumn('UnitPrice', round(read('UnitPrice') / rate));
      }
      if (['ProdGroupName', 'Quantity', 'UnitPrice'].includes(changed)) {
        const revenue = read('Quantity') * read('UnitPrice');
        childRow.setColumn('RevnAmount', Number.isFinite(revenue) ? round(revenue) : null);
        proposeRevenue();
      }`,
  },
];
