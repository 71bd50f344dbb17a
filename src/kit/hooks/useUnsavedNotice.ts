import { useCallback, useEffect, useId, useRef } from 'react';
import { useAskBeforeLeaving } from './useAskBeforeLeaving';

/** Tells a dialog or a tab that a part of it holds something that is not saved yet. */
export type OnUnsaved = (part: string, isUnsaved: boolean) => void;

export function useUnsavedNotice(isUnsaved: boolean, onUnsaved: OnUnsaved) {
  const part = useId();
  useAskBeforeLeaving(isUnsaved);
  useEffect(() => {
    onUnsaved(part, isUnsaved);
    return () => onUnsaved(part, false);
  }, [part, isUnsaved, onUnsaved]);
}

/** The parts that hold something unsaved: whoever closes them asks first. */
export function useUnsavedParts() {
  const unsaved = useRef(new Set<string>());
  const onUnsaved = useCallback<OnUnsaved>((part, isUnsaved) => {
    if (isUnsaved) unsaved.current.add(part);
    else unsaved.current.delete(part);
  }, []);
  /** Asks when something would be lost. */
  const mayDiscard = (question: string) => unsaved.current.size === 0 || window.confirm(question);
  return { unsaved, onUnsaved, mayDiscard };
}
