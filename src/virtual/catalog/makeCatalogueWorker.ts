import { answerFrom } from '../../phone/worker.ts';
import { catalogueText } from './makeCatalogue.ts';

answerFrom(catalogueText);
