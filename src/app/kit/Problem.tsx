import { Words } from './Words.tsx';

/** What is wrong with what stands above it; nothing when nothing is. */
export const Problem = ({ text }: { text: string | null }) =>
  text ? (
    <Words tone="alert" live>
      {text}
    </Words>
  ) : null;
