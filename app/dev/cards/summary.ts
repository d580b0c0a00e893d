/*
 * Builds a whole account page from the real layout and sample data. The filled sections are sorted
 * by kind: the card becomes the header, collections supply the facts, and child sections become
 * strips. Contacts and opportunities come from separate sample lists and sit between them. The
 * frame for shelves shows the result as a single node.
 */
import type { CardSection, ChildSection } from '../../layout/layoutTemplate.ts';
import { fieldsOf, isTemplateItem } from '../../templates/templateItem.ts';
import { getEntityDetails } from '../../userAccess/entityDetails.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleActions, sampleCards } from './samples/sampleItems.ts';
import { sampleAccountPage } from './samples/samplePage.ts';
import { sampleTitle } from './samples/sampleRows.ts';
import { showShelves } from './samples/sampleShelf.ts';
import '../../kestrix-composites/kx-vkm/card-button-vertical-strip/index.ts';
import '../../kestrix-composites/kx-vkm/card-vertical-strip/index.ts';
import '../../kestrix-composites/kx-vkm/header-card/index.ts';
import '../../kestrix-composites/kx-vkm/info-card/index.ts';
import './samples/samplePage.css';

/**
 * Takes out the properties that the header knows under another name, and kind, which it does not
 * get. What remains are the slots, passed on as they are.
 */
async function makeHeader({ templateType, contextualActions, kind, ...slots }: CardSection) {
  const { name, labelSingular: label, icon } = await getEntityDetails('accounts');
  const header = make('kx-vkm-header-card', {
    ...slots,
    showBack: true,
    objectTitle: { name, label, icon },
    cardType: templateType,
    isFavorite: true,
    primaryActions: contextualActions,
  });
  // The header only reports the click; the star changes because the property is set here.
  header.addEventListener('toggleFavorite', () => {
    header.isFavorite = !header.isFavorite;
  });
  return header;
}

/**
 * Reads the items once with peek, which does not subscribe. The filter makes a new array, so later
 * changes to the observable's list do not reach the strip. A section without items passes
 * undefined.
 */
const childStrip = ({ child, items, templateType = '' }: ChildSection) =>
  make('kx-vkm-card-vertical-strip', {
    items: items?.peek().filter(isTemplateItem),
    stripTitle: child,
    cardType: templateType,
    showCreate: true,
  });

async function makePage(): Promise<readonly Node[]> {
  const sections = await sampleAccountPage();
  const head = sections.find((section) => section.kind === 'card');
  // Stops before any card is built, and the error reaches the caller as a rejected promise.
  if (!head) throw new Error('The page of accounts has no header');
  // Fields from all collection sections end up in one flat list, while other kinds of section add
  // nothing.
  const facts = sections.flatMap((section) => (section.kind === 'collection' ? fieldsOf(section) : []));
  // This list only selects. The order on the page is that of the layout, and a name the layout
  // lacks is left out without an error.
  const shownFacts = ['LastContactDate', 'NextStep', 'CreditLimit', 'OwnerName'];
  const contacts = await sampleCards('contacts', { count: 4 });
  const deals = await sampleCards('opportunities');
  // The arguments are evaluated from top to bottom, so the header is complete before the other
  // parts are made.
  const page = make(
    'div',
    { className: 'sample-page' },
    await makeHeader(head),
    make('kx-vkm-info-row-card', {
      className: 'sample-inset',
      items: facts.filter(({ name }) => shownFacts.includes(name)),
    }),
    make('kx-vkm-card-strip', {
      items: contacts,
      stripTitle: sampleTitle('Contacts', contacts.length),
      cardType: 'mstyle101',
      isChild: true,
      showCreate: true,
    }),
    make('kx-vkm-card-vertical-strip', {
      items: deals,
      stripTitle: sampleTitle('Opportunities', deals.length),
      cardType: 'mstyle100',
    }),
    ...sections.filter((section) => section.kind === 'child').map(childStrip),
    make('kx-vkm-card-button-vertical-strip', { className: 'sample-inset', items: sampleActions }),
  );
  return [page];
}

export const piece: Piece = { title: 'Summary of an account', render: (host) => showShelves(host, makePage) };
