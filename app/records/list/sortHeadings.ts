import { say } from '../../i18n/list.ts';
import { FormattingService } from '../../shell/formatting/formattingService.ts';
import { fieldsOf, type ItemTemplate } from '../../templates/templateItem.ts';
import type { ListSort } from './listSort.ts';
import type { RecordCards } from './recordCards.ts';

/**
 * If a list is sorted by a date that its cards don't show, writes the month of that date above the first card of each
 * month. Returns a function that stops this.
 */
export function showSortedMonths(cards: RecordCards, sort: ListSort, template: ItemTemplate): () => void {
  const shownNames = new Set(fieldsOf(template).map(({ name }) => name));
  const update = () => {
    const { name = '', label = '' } = sort.selectedSortDetails.peek() ?? {};
    const needsMonths = !shownNames.has(name) && sort.isDate(name);
    let previousMonth = '';
    for (const card of cards.items.peek()) {
      const date = needsMonths && cards.rowOf(card)?.get(name);
      const month = date ? FormattingService.getInstance().formatDateAsMonthYear(date) : say('list.NO_DATE');
      card.bucketTitle.value = needsMonths && month !== previousMonth ? `${label}: ${month}` : '';
      previousMonth = month;
    }
  };
  const unsubscribers = [cards.items.subscribe(update), sort.selectedSortDetails.subscribe(update)];
  update();
  return () => {
    for (const unsubscribe of unsubscribers) unsubscribe();
  };
}
