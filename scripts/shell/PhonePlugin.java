package app.tavio.doctor;

import android.Manifest;
import android.content.ContentResolver;
import android.content.ContentValues;
import android.content.Intent;
import android.graphics.Color;
import android.net.Uri;
import android.os.Build;
import android.os.Environment;
import android.provider.MediaStore;
import android.provider.Settings;
import android.util.Base64;
import android.view.Window;
import androidx.core.content.FileProvider;
import androidx.core.view.WindowCompat;
import com.getcapacitor.PermissionState;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;
import java.io.File;
import java.io.FileOutputStream;
import java.io.OutputStream;
import java.util.Map;

/** What the app needs of an Android phone beyond Capacitor's own plug-ins. */
@CapacitorPlugin(
    name = "Phone",
    permissions = {
        @Permission(alias = "CAMERA", strings = { Manifest.permission.CAMERA }),
        @Permission(alias = "RECORD_AUDIO", strings = { Manifest.permission.RECORD_AUDIO }),
        @Permission(alias = "WRITE_EXTERNAL_STORAGE", strings = { Manifest.permission.WRITE_EXTERNAL_STORAGE })
    }
)
public class PhonePlugin extends Plugin {

    /** From Android 11 on, an app saves pictures without the storage permission, which it can't get. */
    @Override
    public Map<String, PermissionState> getPermissionStates() {
        Map<String, PermissionState> states = super.getPermissionStates();
        if (Build.VERSION.SDK_INT > Build.VERSION_CODES.Q) {
            states.put("WRITE_EXTERNAL_STORAGE", PermissionState.GRANTED);
        }
        return states;
    }

    @PluginMethod
    public void openSettings(PluginCall call) {
        Uri app = Uri.fromParts("package", getContext().getPackageName(), null);
        getActivity().startActivity(new Intent(Settings.ACTION_APPLICATION_DETAILS_SETTINGS, app));
        call.resolve();
    }

    @PluginMethod
    public void savePicture(PluginCall call) {
        ContentResolver album = getContext().getContentResolver();
        ContentValues entry = new ContentValues();
        entry.put(MediaStore.Images.Media.DISPLAY_NAME, "tavio-" + System.currentTimeMillis());
        entry.put(MediaStore.Images.Media.MIME_TYPE, call.getString("type"));
        Uri picture = null;
        try {
            picture = album.insert(MediaStore.Images.Media.EXTERNAL_CONTENT_URI, entry);
            write(call, album.openOutputStream(picture));
            call.resolve();
        } catch (Exception refusal) {
            if (picture != null) album.delete(picture, null, null);
            call.reject("not saved", refusal);
        }
    }

    /** Opens a file in another app. That app may read the file at any time, so the last file is kept. */
    @PluginMethod
    public void openFile(PluginCall call) {
        try {
            File file = new File(emptied(openedFiles()), new File(call.getString("name")).getName());
            write(call, new FileOutputStream(file));
            Uri address = FileProvider.getUriForFile(getContext(), getContext().getPackageName() + ".fileprovider", file);
            String type = getContext().getContentResolver().getType(address);
            Intent view = new Intent(Intent.ACTION_VIEW).setDataAndType(address, type);
            getActivity().startActivity(view.addFlags(Intent.FLAG_GRANT_READ_URI_PERMISSION));
            call.resolve();
        } catch (Exception refusal) {
            call.reject("not opened", refusal);
        }
    }

    private File openedFiles() {
        return new File(getContext().getCacheDir(), "opened");
    }

    private File emptied(File folder) {
        folder.mkdirs();
        for (File earlier : folder.listFiles()) earlier.delete();
        return folder;
    }

    /** Deletes the cached pictures and files, and the photos that Capacitor has taken for the app. */
    @PluginMethod
    public void clearCache(PluginCall call) {
        emptied(openedFiles());
        File photos = getContext().getExternalFilesDir(Environment.DIRECTORY_PICTURES);
        if (photos != null) emptied(photos);
        getActivity().runOnUiThread(() -> {
            getBridge().getWebView().clearCache(true);
            call.resolve();
        });
    }

    private void write(PluginCall call, OutputStream place) throws Exception {
        try (OutputStream out = place) {
            out.write(Base64.decode(call.getString("data"), Base64.DEFAULT));
        }
    }

    /** Sets the status bar's colour, and icons that stand out from it. */
    @PluginMethod
    public void paintStatusBar(PluginCall call) {
        int color = Color.parseColor(call.getString("color"));
        boolean isDark = call.getBoolean("isDark", false);
        getActivity().runOnUiThread(() -> {
            Window window = getActivity().getWindow();
            // From Android 15 on, the status bar is transparent and shows the content behind it.
            if (Build.VERSION.SDK_INT < Build.VERSION_CODES.VANILLA_ICE_CREAM) window.setStatusBarColor(color);
            else window.findViewById(android.R.id.content).setBackgroundColor(color);
            WindowCompat.getInsetsController(window, window.getDecorView()).setAppearanceLightStatusBars(!isDark);
            call.resolve();
        });
    }
}
