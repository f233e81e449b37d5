import { livePage } from './live-page.ts';
import type { Answer, Question } from './page/messages.ts';

interface Waiting {
  question: Question;
  /** Says what is wrong with an answer that cannot hold. */
  findFault(answer: Answer): string;
  resolve(answer: Answer): void;
}

const waiting: Waiting[] = [];

/** The first is the one that the user sees. */
export const openQuestions = (): Question[] => waiting.map(({ question }) => question);

const showFirst = (): void => livePage.post('question', waiting[0]?.question ?? null);
livePage.on('connected', showFirst);

export function ask(
  question: Partial<Question>,
  findFault: Waiting['findFault'] = () => '',
): Promise<Answer> {
  const usual = { title: '', message: '', detail: '', buttons: ['OK'], defaultButton: 0 };
  return new Promise((resolve) => {
    waiting.push({ question: { ...usual, ...question }, findFault, resolve });
    if (waiting.length === 1) showFirst();
  });
}

/** Returns what is wrong with the answer; the question then stays open. */
export function answerFirst(answer: Answer): string {
  const [first] = waiting;
  if (!first) return 'No dialog is open';
  const fault = first.findFault(answer);
  if (fault) {
    const path = first.question.path && { ...first.question.path, value: answer.paths?.join('\n') ?? '' };
    first.question = { ...first.question, path, fault };
  } else {
    waiting.shift();
    first.resolve(answer);
  }
  showFirst();
  return fault;
}
