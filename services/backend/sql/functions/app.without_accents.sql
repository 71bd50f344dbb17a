-- In small letters, and without the marks that letters fall apart into: the desk's mayMean compares names the same way.
create or replace function app.without_accents(p_text text) returns text
language sql immutable as $$
  select lower(case when octet_length(p_text) = length(p_text) then p_text
    else regexp_replace(normalize(p_text, NFD), '[\u0300-\u036F]', '', 'g') end)
$$;
