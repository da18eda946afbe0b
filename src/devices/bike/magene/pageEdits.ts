/*
 * Works out the layout after one edit on the data screens. The given layout is never modified: an
 * edit returns a new array, or the same one if a limit stands in the way. The edits of fields all
 * pass through withFields, which checks the number of fields.
 */
import { MAX_FIELDS, MAX_PAGES, MIN_FIELDS, type PageLayout } from './dataPages.ts';
import { EMPTY } from './pageFields.ts';

/** Edits of a layout. An edit that the device would not accept changes nothing. */

const [SPEED, MOVING_TIME] = [16, 177];

export const withNewPage = (pages: PageLayout): PageLayout =>
  pages.length < MAX_PAGES ? [...pages, [SPEED, MOVING_TIME]] : pages;

export const withoutPage = (pages: PageLayout, page: number): PageLayout =>
  pages.length > 1 ? pages.toSpliced(page, 1) : pages;

/**
 * The page has to exist, since Array.with throws a RangeError for an index outside the array.
 */
const withFields = (pages: PageLayout, page: number, fields: readonly number[]): PageLayout =>
  fields.length >= MIN_FIELDS && fields.length <= MAX_FIELDS ? pages.with(page, fields) : pages;

export const withFieldAdded = (pages: PageLayout, page: number): PageLayout =>
  withFields(pages, page, [...pages[page]!, EMPTY]);

export const withFieldDropped = (pages: PageLayout, page: number): PageLayout =>
  withFields(pages, page, pages[page]!.slice(0, -1));

export const withField = (pages: PageLayout, page: number, slot: number, code: number): PageLayout =>
  withFields(pages, page, pages[page]!.with(slot, code));
