/*
 * Hosts the whole planning of a ride. It creates the planner and passes it down; the planner's
 * isPlanShown then decides between the questions and the plan. Both get the same callback for
 * scrolling to the top.
 */
import { useEffect, useRef, useState } from 'react';
import type { ScrollView } from 'react-native';
import { Page } from '../../app/kit/Page.tsx';
import { useStore } from '../../base/store.ts';
import { PdfTextReader } from '../pdf/PdfTextReader.tsx';
import { PlanView } from './PlanView.tsx';
import { createPlanner } from './planner.ts';
import { Wizard } from './Wizard.tsx';

/** Plans one long ride: six questions, then the plan. */
export function RacePlanScreen() {
  // Passed as a function, so React calls it for the first render only and one planner lasts as
  // long as the screen.
  const [planner] = useState(createPlanner);
  const page = useRef<ScrollView>(null);
  const isPlanShown = useStore(planner, (state) => state.isPlanShown);
  const pdf = useStore(planner, (state) => state.pdf);
  useEffect(planner.open, [planner]);
  const toTop = () => page.current?.scrollTo({ y: 0, animated: false });
  // The reader is mounted only while a PDF waits in the store. With the PDF as its key, another
  // document gets a new reader.
  return (
    <Page isWide={isPlanShown} scrollRef={page}>
      {isPlanShown ? (
        <PlanView planner={planner} onPlan={toTop} />
      ) : (
        <Wizard planner={planner} onPlan={toTop} />
      )}
      {pdf && <PdfTextReader key={pdf} base64={pdf} onDone={planner.pdfRead} />}
    </Page>
  );
}
