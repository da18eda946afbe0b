/*
 * Lets a worker answer requests with what `catalogueText` returns.
 */
import { answerFrom } from '../../base/ownWorker.ts';
import { catalogueText } from './makeCatalogue.ts';

answerFrom(catalogueText);
