import { appendEl, makeElement } from "#platform/page/elements";
import { buttonRow, errorLine, onSubmit, plainButton, sendForm, submitButton } from "#platform/page/form-parts";
import { buildScreen } from "#platform/page/screen";
import { ApiError, askAndVerify, ServerApi } from "#platform/server/server-api";
import type { CharacterSummary } from "#shared/protocol/http";
import { fillFlagSelect } from "#ui/chat/flag-elements";
import { isEnter } from "#ui/frame/text-field";
import { applyPortrait, levelBody } from "#ui/hud/portraits";
import { CHARACTER_CLASSES } from "./character-classes";

/**
 * Resolves with true when the server has created the character, with false if the player goes back: to the other
 * characters or, without any, to the sign-in. Fails if the session has expired.
 */
export function showCharacterCreation(
  host: HTMLElement,
  token: string,
  others: readonly CharacterSummary[] = [],
): Promise<boolean> {
  const { container, card } = buildScreen("Karakter Oluştur", "Bir isim seç ve sınıfını belirle");
  card.classList.add("wide");
  const name = makeElement("input", {
    name: "charname",
    autocomplete: "off",
    spellcheck: false,
    maxLength: 16,
    placeholder: "Karakter adı",
    enterKeyHint: "done",
    onkeydown(event) {
      // Enter moves on to the classes instead of sending the form: the class can't be changed later, and a player who
      // has only finished typing the name would become a warrior.
      if (!isEnter(event)) return;
      event.preventDefault();
      classes.el.querySelector<HTMLElement>(".selected")?.focus();
    },
  });
  const classes = buildClassCards();
  const flag = appendEl("select", "flag-select");
  fillFlagSelect(flag);
  flag.name = "charflag";
  const error = errorLine();
  const back = plainButton("btn-create-back", others.length > 0 ? "Geri" : "Çıkış Yap");
  const create = submitButton("btn-create", "Karakteri Oluştur");
  const form = makeElement(
    "form",
    {},
    makeElement("label", {}, "Karakter adı", name),
    classes.el,
    makeElement("label", {}, "Bayrak (isteğe bağlı)", flag),
    error,
    buttonRow(back, create),
  );
  card.append(form);
  host.replaceChildren(container);
  name.focus();

  const findCreated = async (wanted: string) => {
    const { characters } = await ServerApi.characters(token);
    const created = characters.filter(({ id }) => others.every((other) => other.id !== id));
    if (!created.some((character) => character.name === wanted)) throw new Error("Not created");
  };
  return new Promise((resolve, reject) => {
    back.onclick = () => resolve(false);
    onSubmit(form, () =>
      sendForm(create, error, async () => {
        const wanted = name.value.trim(); // kept, because the player may change the field before the answer arrives
        try {
          await askAndVerify(
            () => ServerApi.createCharacter(token, wanted, classes.chosen(), flag.value),
            () => findCreated(wanted),
          );
          resolve(true);
        } catch (failure) {
          // The session has expired: no name would ever be accepted on this screen.
          if (failure instanceof ApiError && failure.status === 401) reject(failure);
          throw failure;
        }
      }),
    );
  });
}

function buildClassCards() {
  let chosen = CHARACTER_CLASSES[0]!.id;
  const el = appendEl("div", "class-cards");
  for (const { id, name, text, glyph } of CHARACTER_CLASSES) {
    const card = appendEl("button", `class-card cls-${id}`, el);
    card.type = "button";
    card.dataset.cls = id;
    applyPortrait(appendEl("div", "class-icon", card, glyph), id, levelBody(id, 1), 256);
    appendEl("div", "class-name", card, name);
    appendEl("div", "class-text", card, text);
    card.onclick = () => {
      chosen = id;
      markChosen();
    };
  }
  const markChosen = () => {
    for (const card of el.querySelectorAll<HTMLElement>(".class-card")) {
      const isChosen = card.dataset.cls === chosen;
      card.classList.toggle("selected", isChosen);
      card.setAttribute("aria-pressed", String(isChosen));
    }
  };
  markChosen();
  return { el, chosen: () => chosen };
}
