/*
 * Turns a message of the assistant into cards that can be refreshed when their records change. It
 * picks the records, finds a layout for them, fills the cards from both and returns these with the
 * data that the chat displays. For the items of a child collection, the layout is a section of the
 * parent's detail page and the cards come from the parent's current values. Errors while this is
 * prepared are logged and end in undefined.
 */
import { actions, bot, log, type model, state } from 'vkcore';
import type { RecordsPayload } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { type ContextualAction, isDeletion } from '../layout/contextualAction.ts';
import type { ChildSection } from '../layout/layoutTemplate.ts';
import { getEntityDetails, getLayout, ViewTypes } from '../layout/viewConstructor.ts';
import { RecordCards } from '../records/list/recordCards.ts';
import { relationOf } from '../records/relation.ts';
import { getLovFields } from '../templates/findItems.ts';
import { itemsOf, type ShownRecord } from '../templates/record.ts';
import type { ItemTemplate } from '../templates/templateItem.ts';
import { Constants } from '../vocabulary/index.ts';

/** Number of cards to prepare. A strip needs one more than it shows, to know that there are more. */
const maxCards = bot.BotLimits.SHOWN_RECORDS + 1;

/** Cards of a message, which are updated when their records change. */
export interface RecordEntry {
  readonly data: RecordsPayload;
  /** Updates the cards with the current values of their records. */
  refresh(): void;
  end(): void;
}

interface CardLayout {
  readonly template: ItemTemplate;
  readonly section?: ChildSection;
}

const isSameName = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

async function findCardLayout(
  objectName: string,
  child: string | undefined,
  row: model.Row,
): Promise<CardLayout | undefined> {
  if (!child) {
    // Only the first template of the list layout counts. If there is none, the result is undefined
    // and the message gets no cards.
    const [template] = await getLayout(objectName, ViewTypes.LIST);
    return template && { template };
  }
  const page = await getLayout(objectName, ViewTypes.DETAIL, row);
  // A detail layout that isn't an array has no sections to search. Names match without regard to
  // case, and the caller goes on with the section's own spelling of the name.
  const section = Array.isArray(page)
    ? page.find((each): each is ChildSection => each.kind === 'child' && isSameName(each.child.name, child))
    : undefined;
  return section && { template: section.template, section };
}

function fetchLists(objectName: string, childName: string | undefined, template: ItemTemplate): void {
  // The requests are started but not awaited, so the cards don't have to wait for these lists.
  for (const { name } of getLovFields(template)) {
    // A field of a child is addressed through it: field "Status" of child "Items" becomes
    // "Items.Status".
    const path = childName ? `${childName}.${name}` : name;
    void state.store.dispatch(actions.fetchLov({ objectName, ...(childName && { childName }) }, path));
  }
}

/** The menu of a card in the chat can't create or delete records. */
const isOffered = ({ name }: ContextualAction) => name !== Constants.BOT_CREATE && !isDeletion(name);

/** Returns the cards of a message. Undefined if there are no records, or no layout for them. */
export async function makeRecordEntry(message: bot.BotMessage, stateId: string): Promise<RecordEntry | undefined> {
  const { rows: messageRows, suggestionRows, child, resourceName, userAction } = message;
  const rows = suggestionRows ?? messageRows;
  // With a child, the first row is the parent that holds the items, not a card of its own.
  const parentRow = child ? rows?.rows[0] : undefined;
  const [firstRow] = rows?.rows ?? [];
  if (!firstRow || !resourceName) return undefined;
  // Suggestions name their type themselves. The layout, the lists and the title all follow this
  // type, not the message's resourceName.
  const objectName = suggestionRows ? firstRow._getResourceName() : resourceName;
  try {
    const layout = await findCardLayout(objectName, child, firstRow);
    if (!layout) return undefined;
    const { template, section } = layout;
    const childName = section?.child.name;
    const parent = section && parentRow && childName ? { row: parentRow, childName } : undefined;
    // Reads the records anew at each call, so that a refresh shows the items that the parent has
    // by then.
    const readRecords = (): readonly ShownRecord[] =>
      parent
        ? itemsOf(parent.row.currentValues, parent.childName).map((currentValues) => ({ currentValues }))
        : (rows?.rows ?? []);
    // A parent without items ends here, although the message does have a row.
    if (readRecords().length === 0) return undefined;
    const layoutActions = ('contextualActions' in template ? template.contextualActions : undefined) ?? [];
    const cards = new RecordCards({
      stateId,
      objectName,
      template,
      actions: layoutActions.filter(isOffered),
      ...(parent && { parent }),
    });
    fetchLists(objectName, childName, template);
    const refresh = () => cards.show(readRecords().slice(0, maxCards));
    // The cards must be filled before the first of them can be selected below.
    refresh();
    const isChoice = suggestionRows || (userAction instanceof bot.PickOneUserAction && userAction.hasSuggestions);
    const [card] = cards.items.peek();
    // One record that was found is selected at once. One suggestion isn't, as the user still has
    // to confirm it, and neither is the first of two records.
    if (card) card.selected.value = readRecords().length === 1 && !isChoice;
    const { label, labelSingular } = await getEntityDetails(objectName);
    return {
      data: {
        items: cards.items,
        templateType:
          childName === 'ActivityObjectives'
            ? 'objectivePicker'
            : (section?.templateType ?? ('templateType' in template ? template.templateType : undefined)),
        title: { name: objectName, label, labelSingular },
        child: childName,
        childProps: section && { ...relationOf(section.child), label: section.child.label },
        resourceName: objectName,
        parentRow: parent?.row,
        rows: messageRows,
        suggestionRows,
      },
      refresh,
      end: () => cards.end(),
    };
  } catch (error) {
    log.VKCoreLogger.getLogger().error(`Failed to show cards of ${objectName} in the chat: `, error);
    return undefined;
  }
}
