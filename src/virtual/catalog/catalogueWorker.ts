/*
 * Answers requests with cutCatalogue and names the buffers of both byte arrays.
 */
import { answerFrom } from '../../base/ownWorker.ts';
import { cutCatalogue } from './catalogueFile.ts';

answerFrom(cutCatalogue, ({ index, programs }) => [
  index.buffer as ArrayBuffer,
  programs.buffer as ArrayBuffer,
]);
