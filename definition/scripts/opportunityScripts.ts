/*
 * Builds the rules that opportunities follow in forms and on saving, as JavaScript text for the
 * core's sandbox, plus the quantity check for the products of leads. Since only text reaches the
 * core, shared fragments such as the closing state, the day function and the catalog lookup are
 * pasted into the scripts that use them, and probabilities and conversion rates are written in as
 * JSON when the module loads. Scripts work together through columns of the row: OpenValues,
 * PriceCurrency and ProductTotal carry state from one run to the next. Checks before saving report
 * their message through `outcome`, while the other scripts mostly fill in or show columns.
 */
import type { ObjectType } from '../authoring/objectType.ts';
import { conversionRates } from '../currencies.ts';
import { stages } from '../demo/world/catalogue.ts';
import { leads } from '../objects/leads.ts';
import { opportunities } from '../objects/opportunities.ts';
import { declareProposals } from './proposals.ts';
import type { StandardScript } from './standardScript.ts';

/** Probability in percent, by sales stage. */
const chances = Object.fromEntries(stages.map(({ code, probability }) => [code, probability]));

/**
 * Declares `status`, `isClosed` and `isClosedNow` for the script it is pasted into, which
 * therefore can't declare these names itself. An empty status counts as open. A saved deal that is
 * still WON has `isClosed` true but `isClosedNow` false, so it needs no reason; changing it from
 * WON to LOST makes both true, as does a new row with either status. The values are read once, at
 * the place of insertion. That is why opportunityStage inserts it after copying a closed stage to
 * StatusCode: placed earlier, it would still see the old status and the deal would not be handled
 * as closed.
 */
const readClosingState = `
  const status = row.getColumn('StatusCode');
  const isClosed = Boolean(status) && status !== 'OPEN';
  // Deals that were closed before reasons were asked for can still be edited.
  const isClosedNow = isClosed && (row.isNew() || row.getOriginalValues()?.StatusCode !== status);`;

/** Declares a function that returns a day in the user's time zone, such as "2027-01-31". */
const declareFindDay = `
      const findDay = (daysFromToday) => {
        const date = new Date();
        date.setDate(date.getDate() + daysFromToday);
        return new Date(date - date.getTimezoneOffset() * 60000).toISOString().slice(0, 10);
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

/**
 * Order matters for scripts that share an event. On a field change, opportunityStage may set
 * StatusCode before opportunityForm reads it to show the reason, and productCurrency converts each
 * RevnAmount before opportunityRevenue adds them up. That total keeps the part the device can't
 * itemize: with a saved total of 500 and saved items worth 300, 200 is added to the current items,
 * so items of 350 give 550. Prices are divided by the rate: at 1.25, a catalog price of 100
 * becomes 80. UnitPrice must equal this rounded result exactly to count as the catalog's, so both
 * product scripts share the same findPrice.
 */
export const opportunityScripts: readonly StandardScript[] = [
  requireQuantity(opportunities, 'ChildRevenue'),
  requireQuantity(leads, 'WqjProdAssoc1'),
  {
    scriptId: 'opportunityDefaults',
    type: opportunities,
    on: ['onCreate'],
    content: `${declareFindDay}${declareProposals}
      if (!row.getColumn('EffectiveDate')) row.setColumn('EffectiveDate', findDay(30));
      propose('WinProb', row.getColumn('WinProb') ?? ${chances.QUALIFICATION});`,
  },
  {
    scriptId: 'opportunityStage',
    type: opportunities,
    on: ['onFieldValueChange'],
    // Closing a deal changes its stage, probability and date. Opening it again restores them, unless the date has passed
    // since. Another stage proposes its probability.
    content: `${declareFindDay}${declareProposals}
      const chances = ${JSON.stringify(chances)};
      const changed = context.getAttribute();
      const original = row.getOriginalValues() ?? {};
      const [stage, date] = ['SalesStage', 'EffectiveDate'].map((name) => row.getColumn(name));
      const isOpenStage = (code) => code in chances;
      // The stages of closed deals have the same codes as their statuses.
      if (changed === 'SalesStage' && stage && !isOpenStage(stage)) row.setColumn('StatusCode', stage);${readClosingState}
      if (isClosed && ['StatusCode', 'SalesStage'].includes(changed)) {
        const openStage = [stage, original.SalesStage].find(isOpenStage);
        if (openStage && !row.getColumn('OpenValues'))
          row.setColumn(
            'OpenValues',
            JSON.stringify({ SalesStage: openStage, WinProb: row.getColumn('WinProb'), EffectiveDate: date }),
          );
        propose('SalesStage', status);
        propose('WinProb', status === 'WON' ? 100 : 0);
        // The user may have typed the day. A day of the last weeks that was typed without a year has become next year's.
        const typedDate = isSame(date, original.EffectiveDate) ? '' : (date ?? '');
        const aYearEarlier = Number(typedDate.slice(0, 4)) - 1 + typedDate.slice(4);
        const pastDate = typedDate <= findDay(0) ? typedDate : aYearEarlier > findDay(-60) ? aYearEarlier : '';
        propose('EffectiveDate', isClosedNow ? pastDate || findDay(0) : original.EffectiveDate);
      } else if (changed === 'StatusCode' && !isOpenStage(stage)) {
        const usual = { SalesStage: 'NEGOTIATION', WinProb: chances.NEGOTIATION, EffectiveDate: findDay(30) };
        const before = JSON.parse(row.getColumn('OpenValues') || '{}');
        if (original.OpenValues && before.EffectiveDate < findDay(0)) delete before.EffectiveDate;
        for (const [name, value] of Object.entries({ ...usual, ...before }))
          if (canPropose(name, original[name])) propose(name, value);
        row.setColumn('OpenValues', original.OpenValues ? null : original.OpenValues);
      } else if (changed === 'SalesStage' && isOpenStage(stage) && canPropose('WinProb', original.WinProb)) {
        const isUndone = !row.isNew() && stage === original.SalesStage;
        propose('WinProb', isUndone ? original.WinProb : chances[stage]);
      }`,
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
      if (isClosedNow && !row.getColumn('ReasonWonLostCode'))
        outcome.setErrorMessage('Choose a reason before you close this opportunity.');`,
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
      const previousCurrency = row.getColumn('PriceCurrency') ?? saved.CurrencyCode;
      // Users may clear the field before they choose another currency.
      const currency = row.getColumn('CurrencyCode') || previousCurrency;
      row.setColumn('PriceCurrency', currency);
      const hasCatalogPrice = ({ InventoryItemId, UnitPrice }) =>
        UnitPrice && UnitPrice === findPrice(InventoryItemId, previousCurrency);
      // Saved prices are in the saved currency, even if a colleague has just changed it.
      const isSaved = ({ RevnId, UnitPrice }) =>
        currency === saved.CurrencyCode &&
        saved.ChildRevenue?.items.some((product) => product.RevnId === RevnId && product.UnitPrice === UnitPrice);
      if (currency !== previousCurrency) {
        const products = row.getColumn('ChildRevenue');
        for (const product of products?.items ?? []) {
          if (!hasCatalogPrice(product) || isSaved(product)) continue;
          product.UnitPrice = findPrice(product.InventoryItemId, currency);
          product.RevnAmount = round(product.Quantity * product.UnitPrice);
          row.setColumn('ChildRevenue', products);
        }
      }`,
  },
  {
    scriptId: 'opportunityRevenue',
    type: opportunities,
    on: ['onLoad', 'onFieldValueChange', 'beforeSave'],
    // The revenue of a deal with products is their total, and becomes empty with the last of them. The server also
    // calculates it, and ignores other amounts.
    content: `
      const saved = row.getOriginalValues() ?? {};
      const before = row.getColumn('ProductTotal') ?? null;
      const products = row.getColumn('ChildRevenue')?.items ?? [];
      const sumOf = (items) => items.reduce((sum, { RevnAmount }) => sum + (Number(RevnAmount) || 0), 0);
      // Offline, the device may know the total without all products.
      const knownBefore = sumOf(saved.ChildRevenue?.items ?? []);
      const unknownProducts = (saved.ProductTotal ?? knownBefore) - knownBefore;
      const sum = Math.round((unknownProducts + sumOf(products)) * 100) / 100;
      const total = products.length > 0 || sum > 0 ? sum : null;
      if (total !== before) row.setColumn('ProductTotal', total);
      if (total === null && before !== null) row.setColumn('Revenue', null);
      const hasProducts = total !== null;
      row.setColumnVisible('ProductTotal', hasProducts);
      row.setColumnVisible('Revenue', !hasProducts);
      // Forms don't let users change it, but the assistant might.
      if (hasProducts && context.getAttribute() === 'Revenue')
        outcome.setErrorMessage('The revenue is the total of the products. Change the products instead.');`,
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
      const product = childRow.getColumn('InventoryItemId');
      // The catalog proposes a price in the company's currency. A price that the user has typed is in that of the deal.
      if (context.getAttribute() === 'ProdGroupName' && product && childRow.getColumn('UnitPrice') === findPrice(product))
        childRow.setColumn('UnitPrice', findPrice(product, row.getColumn('CurrencyCode')));
      const [quantity, price] = ['Quantity', 'UnitPrice'].map((name) => Number.parseFloat(childRow.getColumn(name)));
      childRow.setColumn('RevnAmount', Number.isFinite(quantity * price) ? round(quantity * price) : null);`,
  },
];
