/*
 * Defines the child collections that several object types share: notes, attachments, pictures and
 * addresses. Each has its own key and card, and a parent includes it under a name of its choice,
 * so a change here affects all parents at once.
 */
import {
  choice,
  code,
  file,
  flag,
  inRole,
  integer,
  key,
  longText,
  readOnly,
  text,
  time,
  website,
} from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { collection } from '../authoring/resource.ts';
import { postalAddress } from './postalAddress.ts';

/**
 * The text is a file attribute, not a plain text, because its content is encoded. New notes are
 * INTERNAL, which the list of visibilities labels "Shared"; only PRIVATE ones are labelled
 * "Private". Author and time can't be edited.
 */
export const notes = collection({
  labels: ['Note', 'Notes'],
  key: 'NoteId',
  attributes: {
    NoteId: key('Id', readOnly),
    /** Markup in Base64. */
    NoteTxt: file('Note', { mandatory: true }),
    NoteTypeCode: choice('Type', 'NOTE_TYPE', { defaultValue: 'GENERAL' }),
    VisibilityCode: choice('Visibility', 'NOTE_VISIBILITY', { defaultValue: 'INTERNAL' }),
    PartyName: text('Written by', readOnly),
    CreationDate: time('Written', readOnly),
  },
  card: {
    style: cardStyles.note,
    places: {
      primaryItem: 'NoteTxt',
      secondaryItem: 'PartyName',
      tertiaryItem: 'CreationDate',
      quaternaryItem: 'VisibilityCode',
      typeItem: 'NoteTypeCode',
    },
  },
});

/**
 * Files and links share this collection, and DatatypeCode tells them apart. It defaults to FILE,
 * so whoever adds a link has to set WEB_PAGE as well as the address.
 */
export const attachments = collection({
  labels: ['Attachment', 'Attachments'],
  key: 'AttachedDocumentId',
  attributes: {
    AttachedDocumentId: key('Id', readOnly),
    Title: text('Title'),
    FileName: text('File name'),
    /** "FILE" or "WEB_PAGE". */
    DatatypeCode: code('Kind', { defaultValue: 'FILE' }),
    Description: longText('Description'),
    UploadedFileContentType: text('Content type'),
    UploadedFileLength: integer('Size', readOnly),
    FileContents: file('File'),
    /** Only for a "WEB_PAGE", which has no file. */
    Url: website('Link'),
    CreatedByUserName: text('Owner', readOnly),
    CreationDate: time('Added', readOnly),
  },
  card: {
    style: cardStyles.attachment,
    places: { primaryItem: 'Title', secondaryItem: 'FileName', tertiaryItem: 'Description' },
  },
});

/** Pictures of the person or company. The app shows the last one. */
export const pictures = collection({
  labels: ['Picture', 'Pictures'],
  key: 'AttachedDocumentId',
  attributes: {
    AttachedDocumentId: key('Id', readOnly),
    Title: text('Title'),
    FileName: text('File name'),
    DatatypeCode: code('Kind', { defaultValue: 'FILE' }),
    UploadedFileContentType: text('Content type'),
    FileContents: file('File'),
    CreationDate: time('Added', readOnly),
  },
  card: { style: cardStyles.attachment, places: { primaryItem: 'Title', secondaryItem: 'FileName' } },
});

/**
 * Country comes before the spread postal attributes and starts as IE. The formatted versions are
 * read-only, so edits go to the single parts. The action to make an address the main one is
 * offered only while its flag isn't set.
 */
export const addresses = collection({
  labels: ['Address', 'Addresses'],
  key: 'AddressId',
  attributes: {
    AddressId: key('Id', readOnly),
    Country: choice('Country', 'COUNTRY', { mandatory: true, defaultValue: 'IE', editedAs: 'textSelect' }),
    AddressType: choice('Type', 'ADDRESS_TYPE', { defaultValue: 'OFFICE' }),
    ...postalAddress(),
    FormattedAddress: text('Full address', readOnly),
    /** Same address with "<BR>" between its lines. */
    FormattedMultilineAddress: code('Full address, by lines', readOnly),
    PrimaryFlag: inRole('primaryFlag', flag('Main address')),
  },
  card: {
    style: cardStyles.address,
    places: { primaryItem: 'AddressType', addressItem: 'FormattedAddress', typeItem: 'PrimaryFlag' },
  },
  actions: { makeMainAddress: '!@PrimaryFlag' },
});
