/*
 * Turns the text of a card into a map of fields. A first pass over the lines collects phone
 * numbers and looks for the email address, postal code and street. The steps after it work on the
 * whole card and build on earlier results: the company and the name need the email address, and
 * the account search needs the company and, if known, the town. The steps share one `CardText`,
 * which holds the fields and the lines already recognized.
 */
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { orElse } from '../log/attempts.ts';
import { Runtime } from '../runtime/runtime.ts';
import type { CardFields } from './cardFields.ts';
import { CardText } from './cardText.ts';
import { readEmail } from './emailAddress.ts';
import { JobTitleMatcher } from './jobTitleMatcher.ts';
import { findTitleLine, readName, readOrganization } from './person.ts';
import { type FoundNumbers, findNumbers, findUserCountry, sortNumbers } from './phoneNumbers.ts';
import { type AddressLines, readPostalCode, readStreet, readTown } from './postalAddress.ts';
import { ScanAccountProvider } from './scanAccountProvider.ts';

/** If a step fails, its fields stay empty and the other steps continue. */
const runStep = (text: string, work: () => void | Promise<void>) => orElse(text, undefined, work);

/**
 * Throws inside the calling step, before its reader is called, so that step ends without setting a
 * field.
 */
function expectEmail(fields: CardFields): string {
  const email = fields.get('EmailAddress');
  if (email) return email;
  throw new VKCoreError(VKCoreErrorCode.UNABLE_TO_FIND_CONTACT_EMAIL, 'No email address found');
}

/** Extracts a person's details from the text of a business card. */
export class CardInterpreter {
  static getInstance(): CardInterpreter {
    return Runtime.current.get(CardInterpreter);
  }

  /** Undefined for an empty text. */
  async parseContactInformation(text: string): Promise<CardFields | undefined> {
    if (!text) return undefined;
    // Runs outside `runStep`, so a rejection here rejects the whole call.
    const country = await findUserCountry();
    const card = new CardText(text);
    const { fields } = card;
    const address: AddressLines = {};
    const numbers: FoundNumbers[] = [];
    for (const line of card.lines) {
      // Numbers are searched for in each line and only collected here, since their kinds are
      // decided over the whole card.
      await runStep('Error while parsing phone number : ', () => void numbers.push(findNumbers(card, line, country)));
      // The first address found wins, and later lines are no longer tried. The same goes for the
      // postal code and the street.
      if (!fields.has('EmailAddress')) {
        await runStep('Error while parsing email address : ', () => readEmail(card, line));
      }
      if (!fields.has('PostalCode')) {
        await runStep('Error while parsing ZipCode or State : ', () => readPostalCode(card, line, address));
      }
      if (!fields.has('AddressLine1')) {
        await runStep('Error while parsing addressLine1 : ', () => readStreet(card, line, address));
      }
    }
    await runStep('Error while parsing phone number : ', () =>
      sortNumbers(card, {
        labelled: numbers.flatMap(({ labelled }) => labelled),
        unlabelled: numbers.flatMap(({ unlabelled }) => unlabelled),
      }),
    );
    // Waits until the loop is done, because the line with the town can come before or after the
    // street.
    await runStep('Error while parsing address fields : ', () => readTown(card, address));
    // Must come before `fetchScanAccount`, which reads the `Organization` field.
    await runStep('in _parseOrganizationName : ', () => readOrganization(card, expectEmail(fields)));
    await this.fetchScanAccount(fields);
    await runStep('in _parseContactName : ', () => readName(card, expectEmail(fields)));
    await runStep('in _parseJobTitle: ', async () => {
      const titleLine = findTitleLine(card);
      // Without a title line the matcher is not asked. Its empty answer means no match, and the
      // field then stays unset.
      const title = titleLine && (await JobTitleMatcher.getInstance().findExactMatch('JobTitle', titleLine));
      if (title) fields.set('JobTitle', title);
    });
    return fields;
  }

  /** Adds the account of the card's company, if there is one. */
  async fetchScanAccount(fields: CardFields): Promise<void> {
    await runStep('Error happens when fetching account record with Organization name', async () => {
      const organization = fields.get('Organization');
      if (!organization) {
        const code = VKCoreErrorCode.UNABLE_TO_FIND_CONTACT_ORGANIZATIONNAME;
        throw new VKCoreError(code, 'No organization name found');
      }
      const [city, state] = [fields.get('City'), fields.get('State')];
      // The town counts only as a pair. With the city "Cork" but no state, the search gets two
      // empty strings.
      const location = city && state ? ([city, state] as const) : (['', ''] as const);
      const account = await ScanAccountProvider.getInstance().fetchAccountRecord(organization, ...location);
      if (!account) return;
      fields.set('AccountName', account.accountName);
      fields.set('AccountPartyId', account.accountPartyId);
      fields.set('AccountPartyNumber', account.accountPartyNumber);
    });
  }
}
