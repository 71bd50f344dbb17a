import { useEffect, useId } from 'react';
import { useAskBeforeLeaving } from '../../../kit/hooks/useAskBeforeLeaving';

/** Tells the dialog that a part of it holds something that is not saved yet. */
export type OnUnsaved = (part: string, isUnsaved: boolean) => void;

export function useUnsavedNotice(isUnsaved: boolean, onUnsaved: OnUnsaved) {
  const part = useId();
  useAskBeforeLeaving(isUnsaved);
  useEffect(() => {
    onUnsaved(part, isUnsaved);
    return () => onUnsaved(part, false);
  }, [part, isUnsaved, onUnsaved]);
}
