import { createContext, useContext } from 'react';

/**
 * True below what nobody can change any more. Buttons and fields are off there and look it, all but those that only
 * show something: a button that unfolds (it has "aria-expanded"), a search field, and what has `reads`.
 */
export const ReadOnly = createContext(false);

export const useReadOnly = () => useContext(ReadOnly);
