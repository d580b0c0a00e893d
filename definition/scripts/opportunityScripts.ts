import type { ObjectType } from '../authoring/objectType.ts';
import { conversionRates } from '../currencies.ts';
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

/** Declares a function that returns a product's price in the catalog, in the given or the company's currency. */
const declareCatalog = `
      const round = (amount) => Math.round(amount * 100) / 100;
      const findPrice = (product, currency) => {
        const catalog = query('catalogProductItems');
        catalog.addDynamicParam({ field: 'InventoryItemId', operator: 'equals', value: product });
        const price = product && catalog.execute(0, 1)[0]?.getColumn('ListPrice');
        return price && round(price / (${JSON.stringify(conversionRates)}[currency] ?? 1));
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
    // Another currency, also one proposed for a new account, converts the prices that are still the catalog's. The numbers
    // of other prices stay, since users have typed or agreed on them.
    content: `${declareCatalog}
      const saved = row.getOriginalValues() ?? {};
      const currency = row.getColumn('CurrencyCode');
      const previousCurrency = row.getColumn('PriceCurrency') ?? saved.CurrencyCode;
      row.setColumn('PriceCurrency', currency);
      // Saved prices are in the saved currency, even if a colleague has just changed it.
      const isSaved = ({ RevnId, UnitPrice }) =>
        currency === saved.CurrencyCode &&
        saved.ChildRevenue?.items.some((product) => product.RevnId === RevnId && product.UnitPrice === UnitPrice);
      const products = row.getColumn('ChildRevenue');
      for (const product of currency === previousCurrency ? [] : (products?.items ?? [])) {
        const { InventoryItemId, UnitPrice, Quantity } = product;
        if (!UnitPrice || isSaved(product) || UnitPrice !== findPrice(InventoryItemId, previousCurrency)) continue;
        const price = findPrice(InventoryItemId, currency);
        Object.assign(product, { UnitPrice: price, RevnAmount: round(Quantity * price) });
        row.setColumn('ChildRevenue', products);
      }`,
  },
  {
    scriptId: 'opportunityRevenue',
    type: opportunities,
    on: ['onLoad', 'onFieldValueChange'],
    // The revenue of a deal with products is their total. The server also calculates it, and ignores other amounts.
    content: `
      const products = row.getColumn('ChildRevenue')?.items;
      const total = products?.reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0);
      // Offline, the device may know the total without the products.
      if (products) row.setColumn('ProductTotal', products.length > 0 ? Math.round(total * 100) / 100 : null);
      const hasProducts = typeof row.getColumn('ProductTotal') === 'number';
      row.setColumnVisible('ProductTotal', hasProducts);
      row.setColumnVisible('Revenue', !hasProducts);
      // Forms don't let users change it, but the assistant might.
      if (hasProducts && context.getAttribute() === 'Revenue')
        outcome.setErrorMessage('You can’t change the revenue, because it’s the total of the products. Change these instead.');`,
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
    content: `${declareCatalog}
      const [product, price] = ['InventoryItemId', 'UnitPrice'].map((name) => childRow.getColumn(name));
      // The catalog proposes a price in the company's currency. A price that the user has typed is in that of the deal.
      if (context.getAttribute() === 'ProdGroupName' && product && price === findPrice(product))
        childRow.setColumn('UnitPrice', findPrice(product, row.getColumn('CurrencyCode')));
      const revenue = Number.parseFloat(childRow.getColumn('Quantity')) * Number.parseFloat(childRow.getColumn('UnitPrice'));
      childRow.setColumn('RevnAmount', Number.isFinite(revenue) ? round(revenue) : null);`,
  },
];
