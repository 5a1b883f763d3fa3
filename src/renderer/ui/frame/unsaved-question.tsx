import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { ConfirmDialog } from '../kit/dialogs/confirm-dialog';
import { unsavedQuestion } from '../window/leaving/leaving';
import { type ConfirmPrompt, createQuestion } from '../window/tools/question';

const CLOSE_UNSAVED: ConfirmPrompt = {
  title: 'Close without saving?',
  message: 'What you wrote last hasn’t been saved yet.',
  confirmText: 'Close anyway',
  cancelText: 'Go back',
  destructive: true,
};

/** Asked before the window takes words with it that have no way out of their own. */
export function UnsavedQuestion() {
  const [question] = useState(createQuestion);
  const prompt = useStore(question.state);
  useEffect(() => unsavedQuestion.fill(() => question.ask(CLOSE_UNSAVED)), [question]);
  return <ConfirmDialog prompt={prompt} onAnswer={question.answer} />;
}
