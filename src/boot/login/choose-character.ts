import { uiRoot } from "#platform/page/page";
import { apiErrorText } from "#platform/page/screen";
import { ApiError, ServerApi } from "#platform/server/server-api";
import { showCharacterCreation } from "./character-create";
import { showCharacterSelect } from "./character-select";
import { offerOtherWay } from "./notices";

/**
 * "ok" once the server knows which character enters the world; "auth" when the session has ended, "refused" when it never
 * held. `onMap` hears early where the character will probably enter.
 */
export async function chooseCharacter(
  token: string,
  onMap: (mapId: string, isAwaited: boolean) => void,
  errorText = "",
): Promise<"ok" | "logout" | "auth" | "refused"> {
  let isAccepted = false;
  for (;;) {
    let selecting = false;
    try {
      const list = await ServerApi.characters(token);
      isAccepted = true;
      if (list.characters.length === 0) {
        return (await showCharacterCreation(uiRoot, token)) ? "ok" : "logout"; // the server plays a new character next
      }
      onMap(list.characters[0]!.mapId, false);
      const choice = await showCharacterSelect(uiRoot, list, errorText);
      errorText = "";
      if (choice.kind === "logout") return "logout";
      if (choice.kind === "create") {
        if (await showCharacterCreation(uiRoot, token, list.characters)) return "ok";
        continue;
      }
      selecting = true;
      onMap(list.characters.find(({ id }) => id === choice.id)!.mapId, true);
      await ServerApi.select(token, choice.id, choice.channel);
      return "ok";
    } catch (failure) {
      const { status, ban } = failure instanceof ApiError ? failure : { status: 0 };
      if (status === 401 || ban) return isAccepted ? "auth" : "refused"; // the sign-in tells why an account is banned
      errorText = apiErrorText(failure);
      // A refused choice is told on the list itself. Anything else waits: it might fail again at once.
      const isWaiting = !selecting || status === 0;
      if (isWaiting && (await offerOtherWay(errorText, "btn-logout", "Çıkış Yap"))) return "logout";
    }
  }
}
