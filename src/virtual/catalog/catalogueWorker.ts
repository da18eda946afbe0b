import { answerFrom } from '../../phone/worker.ts';
import { cutCatalogue } from './catalogueFile.ts';

answerFrom(cutCatalogue, ({ index, programs }) => [
  index.buffer as ArrayBuffer,
  programs.buffer as ArrayBuffer,
]);
