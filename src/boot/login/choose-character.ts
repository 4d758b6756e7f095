import { uiRoot } from "#platform/page/page";
import { apiErrorText } from "#platform/page/screen";
import { ApiError, ServerApi } from "#platform/server/server-api";
import { showCharacterCreation } from "./character-create";
import { showCharacterSelect } from "./character-select";
import { offerOtherWay } from "./notices";

/**
 * Returns "ok" once the server knows which character will play, "auth" if the session has ended, and "refused" if the
 * server never accepted it. `onMap` is called early with the map that the player will probably enter.
 */
export async function chooseCharacter(
  token: string,
  onMap: (mapId: string, isAwaited: boolean) => void,
  errorText: string,
): Promise<"ok" | "logout" | "auth" | "refused"> {
  let isAccepted = false;
  for (;;) {
    let selecting = false;
    try {
      const list = await ServerApi.characters(token);
      isAccepted = true;
      if (list.characters.length === 0) {
        // No selection follows: the server plays a new character next.
        return (await showCharacterCreation(uiRoot, token)) ? "ok" : "logout";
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
      // A ban also leads to the sign-in screen, which shows the reason.
      if (status === 401 || ban) return isAccepted ? "auth" : "refused";
      errorText = apiErrorText(failure);
      // If the server refused the choice, the list shows the error. After other failures the player has to press
      // "retry", else the loop might fail again and again.
      const isWaiting = !selecting || status === 0;
      if (isWaiting && (await offerOtherWay(errorText, "btn-logout", "Çıkış Yap"))) return "logout";
    }
  }
}
